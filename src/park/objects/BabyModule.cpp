#include "park/objects/BabyModule.h"

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/IEntityManager.h"
#include "park/model/IFactoryManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/KindFactories.h"
#include "park/model/ParkAnswers.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "ui/popups/StandardNotification.h"

namespace Verantis::Pavilo {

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
    const CardPointer card = Service<ICardManager>()->GetCard(Owner->GetModule<AnimalDataProvider>()->CardId());
    auto popup = std::make_shared<StandardNotificationData>();
    popup->Title = Loca::Get("notification_baby_grown_title");
    popup->Content = Loca::Get("notification_baby_grown_text", {{"animal", card ? card->Translation() : ""}});
    popup->Picture = [card](Image& image) { CardImage::Show(image, card); };
    Service<IMessageBus>()->Publish(Popup<StandardNotification>(this, popup, {{TextButton("alert_button_ok")}}));
    ReplaceEntity(result.Data);
}

void BabyModule::ReplaceEntity(const Json& grown) {
    const MakesForOwnPark ownPark;
    const GameEntityPointer baby = GetEntity();
    auto& old = Need(baby->GetModule<AnimalDataProvider>());
    const GameEntityPointer adult =
        Service<IFactoryManager>()->GetFactory<AnimalFactory>()->CreateNewEntityByTemplateId(
            old.Template().ParentId.value_or(0));
    if (!adult) return;
    auto& provider = Need(adult->GetModule<AnimalDataProvider>());
    provider.UpdateData(grown);
    adult->Spatial->MoveTo(baby->Spatial->X(), baby->Spatial->Y());
    GameEntity* enclosure = old.EnclosureEntity();
    IEntityManager& park = baby->EntityManager();
    park.RemoveEntity(baby);
    park.AddEntity(adult);
    provider.SetEnclosureEntity(enclosure);
}

}  // namespace Verantis::Pavilo
