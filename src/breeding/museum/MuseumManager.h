#pragma once

#include <map>
#include <vector>

#include "breeding/museum/MuseumSlots.h"
#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "park/buildings/StaticBuildingManager.h"
#include "park/buildings/StaticBuildingRecords.h"
#include "park/objects/BuildingDataProvider.h"

namespace Verantis::Pavilo {

struct AbstractSlotFinishedMessage;
struct DnaSampleTakenMessage;

// Knows what the museum shows, who works for it, and how large it is; tells what its staff has brought.
class MuseumManager : public InitializableService, public IMuseumLevel {
public:
    MuseumManager(IMessageBus* bus, StaticBuildingManager* buildings)
        : InitializableService(bus), buildings(buildings) {}
    InitPriority Priority() const override { return InitPriority::Done; }

    // All are empty until they are known.
    const std::vector<EraSlotModel>& EraSlotModels() const { return exhibits; }  // By era, the latest first.
    const std::vector<MuseumSlotModel>& FossilSlotModels() const { return explorers; }
    const std::vector<MuseumSlotModel>& DnaSlotModels() const { return assistants; }

    bool IsEraUnlocked(const std::string& era) const;
    std::string FreeEras(int64_t level) const;    // That cost nothing from this level on, and are not open yet.
    int GetCurrentLevel() override;               // 1 when the park has no museum.
    const VOStaticBuilding* GetMuseumVo() const;  // Null likewise.

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    void ForgetModels();
    void BuildModels();
    void OnBuildingsUpdated();
    void TellLevel();
    struct Finds {
        int Number = 0;
        int Untold = 0;  // Parts.
    };
    struct FindsOfCard {
        Finds ByExplorers, ByAssistants;
        int LastCount = 0;  // Of its parts, as long as these news are unread.
    };
    Finds& FindsOf(int card, bool isHunt);
    Finds Count(const VOCard& found, bool isHunt);
    void TellFind(const AbstractSlotFinishedMessage& message);
    void TakeOver(const DnaSampleTakenMessage& message);

    StaticBuildingManager* buildings;
    std::vector<EraSlotModel> exhibits;
    std::vector<MuseumSlotModel> explorers, assistants;
    std::map<int, FindsOfCard> findsOfCards;  // After a night only the last one is told, which counts them all.
};

// "[01519B]3/5": red while some are missing.
TextTokens PartTokens(const VOCard& card);

}  // namespace Verantis::Pavilo
