/*
 * Turns a baby into an adult once its time has passed and the back end has agreed. The
 * simulation's update sends one request and sets a flag that holds back further ones. A failed
 * answer clears the flag and refreshes the animal's record, while a good one publishes the news
 * and then exchanges the entities.
 */
#include "park/objects/BabyModule.h"

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/IEntityManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkAnswers.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

void BabyModule::UpdateSimulation() {
    // The request names the baby by its id, so it waits as long as that is 0.
    if (asked || !IsGrownUp() || data->Id == 0) return;
    // Set before the answer comes, or each further update would send the request again.
    asked = true;
    batches->ImmediateBatch.Add(this, {.Name = "babyGrown", .Data = {{"id", data->Id}}, .ByItself = true});
}

// The next tick asks again.
void BabyModule::ActionFailed(const ExecutionBatchResult& result) {
    asked = false;
    Owner->GetModule<AnimalDataProvider>()->UpdateData(result.Data);
}

void BabyModule::ActionDone(const ExecutionBatchResult& result) {
    // The news comes first because it reads the species from the baby's own provider, which is
    // about to leave the park.
    TellGrown();
    ReplaceEntity(result.Data);
}

void BabyModule::TellGrown() {
    const CardPointer card = Service<ICardManager>()->GetCard(Owner->GetModule<AnimalDataProvider>()->Species().CardId);
    const std::string name = card ? card->Translation() : "";
    Service<IMessageBus>()->Publish(
        ClientNews(this,
                   {.Title = Loca::Get("notification_baby_grown_title"),
                    .Content = Loca::Get("notification_baby_grown_text", {{"animal", name}}),
                    .Picture = CardImage::Of(card),
                    .Priority = PopupPriority::PriorityBreeding},
                   {.Name = name, .Text = "notification_babies_grown_text"}));
}

void BabyModule::ReplaceEntity(const Json& grown) {
    const MakesForOwnPark ownPark;
    // This shared pointer keeps the baby's entity alive to the end of the method, although
    // RemoveEntity takes it out of the park halfway.
    const GameEntityPointer baby = GetEntity();
    const auto& old = Need(baby->GetModule<AnimalDataProvider>());
    const auto record = std::make_shared<VOAnimal>();
    FillFromJson(*record, grown);
    // Must follow FillFromJson, so that the parent's id wins over whatever the answer carried.
    record->AnimalId = old.Template().ParentId.value_or(0);
    const GameEntityPointer adult = Service<IFactoryManager>()->CreateEntity(record);
    // Nothing has been removed yet, so without an adult the baby stays.
    if (!adult) return;
    GameEntity* enclosure = old.EnclosureEntity();
    using Place = ParkObjectDataProvider::Place;
    const Place recorded{{data->CellX, data->CellY}, data->Flipped};  // The player may have moved it meanwhile.
    const bool isHeld = baby->CurrentState() == GameEntityState::Placing;
    // If the record says cell 4,7 and the baby stands at 5,7, the two differ and the adult is put
    // at 5,7 by StandAt. A held baby counts as standing where it was recorded, so its adult goes
    // there by ReturnTo.
    const Place seen = isHeld ? recorded : Place{baby->Spatial->Anchor(), baby->Spatial->Flipped()};
    IEntityManager& park = baby->EntityManager();
    park.RemoveEntity(baby);
    park.AddEntity(adult);
    auto& provider = Need(adult->GetModule<AnimalDataProvider>());
    provider.SetEnclosureEntity(enclosure);
    // The player may hold its home: the back end hears of both when they stand.
    seen == recorded ? provider.ReturnTo(recorded) : provider.StandAt(seen);
}

}  // namespace Verantis::Pavilo
