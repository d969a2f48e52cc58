#include "park/objects/BabyModule.h"

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/IEntityManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkAnswers.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

namespace {

// After some days away many have grown up: one popup tells of all.
void TellGrown(Object* sender, const CardPointer& card) {
    constexpr double SecondsToGather = 1;
    static std::weak_ptr<INotificationData> gathered;
    static double due = 0;
    const std::string text = Loca::Get("notification_baby_grown_text", {{"animal", card ? card->Translation() : ""}});
    if (const auto waiting = gathered.lock(); waiting && RealTime() < due) {
        if (waiting->Content.find(text) == std::string::npos) waiting->Content += "\n" + text;
        return;
    }
    ShowPopupMessage popup = Popup(sender, {.Title = Loca::Get("notification_baby_grown_title"),
                                            .Content = text,
                                            .Picture = [card](Image& image) { CardImage::Show(image, card); }});
    popup.SetDelay(SecondsToGather);
    gathered = popup.Config.Data;
    due = popup.DueTime;
    Service<IMessageBus>()->Publish(popup);
}

}  // namespace

void BabyModule::UpdateSimulation() {
    if (asked || !IsGrownUp() || data->Id == 0) return;
    asked = true;
    batches->ImmediateBatch.Add(this, {.Name = "babyGrown", .Data = {{"id", data->Id}}, .ByItself = true});
}

// The next tick asks again.
void BabyModule::ActionFailed(const ExecutionBatchResult& result) {
    asked = false;
    Owner->GetModule<AnimalDataProvider>()->UpdateData(result.Data);
}

void BabyModule::ActionDone(const ExecutionBatchResult& result) {
    TellGrown(this, Service<ICardManager>()->GetCard(Owner->GetModule<AnimalDataProvider>()->CardId()));
    ReplaceEntity(result.Data);
}

void BabyModule::ReplaceEntity(const Json& grown) {
    const MakesForOwnPark ownPark;
    const GameEntityPointer baby = GetEntity();
    const auto& old = Need(baby->GetModule<AnimalDataProvider>());
    const auto record = std::make_shared<VOAnimal>();
    FillFromJson(*record, grown);
    record->AnimalId = old.Template().ParentId.value_or(0);
    const GameEntityPointer adult = Service<IFactoryManager>()->CreateEntity(record);
    if (!adult) return;
    GameEntity* enclosure = old.EnclosureEntity();
    IEntityManager& park = baby->EntityManager();
    park.RemoveEntity(baby);
    park.AddEntity(adult);
    auto& provider = Need(adult->GetModule<AnimalDataProvider>());
    provider.SetEnclosureEntity(enclosure);
    provider.ReturnTo({{data->CellX, data->CellY}, data->Flipped});  // The player may have moved it meanwhile.
}

}  // namespace Verantis::Pavilo
