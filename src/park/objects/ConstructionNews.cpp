#include "park/objects/ConstructionNews.h"

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "core/GamePausedMessage.h"
#include "core/ILocalization.h"
#include "core/ServiceManager.h"
#include "core/SimTickMessage.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/objects/BuildingDataProvider.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Offer<ConstructionNews> offerConstructionNews;

static constexpr const char* Unfinished = "unfinished_buildings";

void ConstructionNews::InitializeSelf() {
    Listen<ParkMessage>([this](const ParkMessage& message) {
        if (message.Sender() == parks->Own().Park.get()) Tell();
    });
    Listen<SimTickMessage>(&ConstructionNews::Remember);
    Listen<GamePausedMessage>(&ConstructionNews::Remember);
}

void ConstructionNews::Tell() {
    const std::vector<std::string> unfinished = Split(LastAnnounced(Unfinished), ',');
    for (const auto* building :
         parks->Own().EntityManager->GetModules<BuildingDataProvider>(GameEntityType::Buildings)) {
        if (building->Data().UnderConstruction() || !Contains(unfinished, std::to_string(building->Id()))) continue;
        const CardPointer card = Service<ICardManager>()->GetCard(building->CardId());
        bus->Publish(ClientNews(this, {.Title = Loca::Get("notification_building_finished_title"),
                                       .Content = Loca::Get("notification_building_finished_text",
                                                            {{"building", card ? card->Translation() : ""}}),
                                       .Picture = CardImage::Of(card),
                                       .Priority = PopupPriority::PriorityBreeding}));
    }
    Remember();
}

void ConstructionNews::Remember() {
    if (!parks->Own().Park->Stands()) return;
    std::vector<std::string> unfinished;
    for (const auto* building :
         parks->Own().EntityManager->GetModules<BuildingDataProvider>(GameEntityType::Buildings)) {
        if (building->IsAwaited() && building->Data().UnderConstruction())
            unfinished.push_back(std::to_string(building->Id()));
    }
    const std::string names = Join(unfinished, ",");
    if (!WasAnnounced(Unfinished, names)) RememberAnnounced(Unfinished, names);
}

}  // namespace Verantis::Pavilo
