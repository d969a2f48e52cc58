/*
 * Takes an object with what it holds, or only the latter, out of the park through an input mode
 * that waits for the server. RemoveFromPark first asks the object's modules and stops if one
 * refuses; RemoveContents asks nobody and leaves the object itself standing. Both build the same
 * mode, whose constructor collects the entities, and then call Confirm, which sends one removal
 * for each of them in a single batch. Commit and Rollback are its two ends: an offer to take an
 * animal back, or entities that can be used again.
 */
#include "park/placement/EntityRemoval.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "cards/UseCard.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "park/model/EntityModules.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/SpatialModule.h"
#include "park/placement/PlacementMode.h"
#include "park/view/effects/FloatingTexts.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

namespace {

// Waits for the back end. Until it agrees everything stays where it is, and nobody can do anything else with it.
class EntityRemoval : public PlacementMode {
public:
    explicit EntityRemoval(const GameEntityPointer& entity)
        : cells(entity->Spatial->OccupiedCells()),
          cardId(Need(entity->GetModule<ParkObjectDataProvider>()).CardId()),
          isAnimal(IsOfType(*entity, GameEntityType::Animals)),
          entities(WithAllInside(entity)) {
        // Confirm uses this module without a null check, so whatever lacks it must leave the list
        // here.
        std::erase_if(entities, [](const auto& each) { return !each->template HasModule<ParkObjectDataProvider>(); });
        std::ranges::reverse(entities);  // What it holds goes first.
    }
    bool Empty() const { return entities.empty(); }
    void Spare(const GameEntityPointer& entity) { std::erase(entities, entity); }

    bool CanConfirm() const override { return false; }
    const CellSet& OccupiedCells() const override { return cells; }

    void Confirm() override {
        // One answer is expected for each entity: an enclosure listed with three animals waits for
        // four.
        WaitForServer(static_cast<int>(entities.size()));
        // The name matters: this object must live to the end of the loop, or the removals would
        // not share one batch.
        const OneBatchCall together(Service<ExecutionBatchManager>()->ImmediateBatch);
        for (const GameEntityPointer& entity : entities) {
            entity->SetCurrentState(GameEntityState::Placing);
            entity->GetModule<ParkObjectDataProvider>()->CommitEntityRemoval(this);
        }
    }

protected:
    int SubjectCardId() const override { return cardId; }
    void Commit() override {
        if (isAnimal) OfferToPutBack();
    }
    void Rollback() override {
        for (const GameEntityPointer& entity : entities) {
            // Default is set whatever the state was before Placing, and an entity that is gone by
            // now is left alone.
            if (!entity->Disposed()) entity->SetCurrentState(GameEntityState::Default);
        }
    }

private:
    // The box is one of eight buttons around it, and quickly hit. Whoever stores several means it.
    void OfferToPutBack() {
        const CardPointer card = Service<ICardManager>()->GetCard(cardId);
        const auto* popups = PopupManager::Instance();
        if (!card || Navigator::IsWindowOpen() || !popups || popups->HasOpenPopup()) return;
        PopupData stored{.Title = card->Translation(),
                         .Content = Loca::Get("animal_stored"),
                         .Picture = CardImage::Of(card),
                         .IsPraise = true,
                         .ClosesAfter = 6,
                         .IsQuiet = true};
        // It holds the card and not this mode, because the button may be pressed when the mode is
        // over.
        const auto putBack = [card](INotification&) { UseCard(&*Service<InputManager>(), card, false); };
        bus.Publish(Popup<BannerNotification>(&input, std::make_shared<INotificationData>(std::move(stored)),
                                              {{TextButton("animal_stored_back", putBack)}}));
    }

    const CellSet cells;
    const int cardId;
    const bool isAnimal;
    std::vector<GameEntityPointer> entities;
};

}  // namespace

bool RemoveFromPark(const GameEntityPointer& entity) {
    bool refused = false;
    for (const auto* module : entity->GetModules<ICanCancelEntityRemoval>()) {
        const EntityRemovalCancelResult result = module->GetCancelResult();
        // The loop goes on after a refusal, so that every reason is shown and not just the first.
        if (result.CanEntityBeRemoved()) continue;
        refused = true;
        Service<IMessageBus>()->Publish(ShowScrollingMessageMessage(entity.get(), result.ReasonDisplay,
                                                                    Color{1, 1, 1, 1}, entity->Spatial->Anchor()));
    }
    // True means only that the removal has begun; the server can still refuse it, and then
    // Rollback runs.
    if (!refused) std::make_shared<EntityRemoval>(entity)->Confirm();
    return !refused;
}

void RemoveContents(const GameEntityPointer& entity) {
    const auto removal = std::make_shared<EntityRemoval>(entity);
    removal->Spare(entity);
    // An empty home would otherwise wait for zero answers.
    if (!removal->Empty()) removal->Confirm();
}

}  // namespace Verantis::Pavilo
