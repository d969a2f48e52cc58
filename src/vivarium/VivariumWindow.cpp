/*
 * Shows one tank of a house at a time and keeps picture, buttons, labels and card filter in step
 * with the list's choice, which is where the other methods look up the tank that is meant. Init
 * reads the tanks from the window action, so SetWindowAction has to come first. After that, a
 * selection or a changed tank leads to ShowTank at once, and the loss of the last animal some
 * frames later, while a timer renews what alters by itself. DeInit takes back what was done to the
 * card bar and the park's signs.
 */
#include "vivarium/VivariumWindow.h"

#include <algorithm>

#include "breeding/EnclosureBreedingModule.h"
#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "cards/bar/CardBar.h"
#include "core/ILocalization.h"
#include "engine/scene/Scene.h"
#include "engine/widgets/Label.h"
#include "park/model/EntityMessages.h"
#include "park/objects/EnclosureBuildingDataProvider.h"
#include "park/view/InputManager.h"
#include "park/view/ParkExpansions.h"
#include "park/view/menu/ContextMenu.h"
#include "vivarium/VivariumAnimalDataProvider.h"
#include "vivarium/VivariumEnclosureObjectDataProvider.h"

namespace Verantis::Pavilo {

static const Views<TerrariumWindow, AquariumWindow, AviaryWindow> knownVivariumWindow;

void VivariumWindow::Bind(Bindings& bind) {
    bind("Tanks", tanks)("Tank", picture)("Buttons", buttonManager)("Title", titleLabel);
    bind("FreeSpace", freeSpaceLabel)("BreedSign", breedSign)("EmptyHint", emptyHint)("EmptyHintText", emptyHintText);
    bind("OnSelected", &VivariumWindow::OnSelected);
}

// Looked up anew at each call and null in a scene without a bar, so callers check it.
CardBar* VivariumWindow::GetCardBar() const { return InScene().FindComponent<CardBar>(); }

// --- Opening and closing, also when another window covers this one or goes away

// The player comes back to the tank that they have left, and begins with the first one otherwise.
void VivariumWindow::SetWindowAction(const std::shared_ptr<BaseWindowAction>& action) {
    // Compared before the base class is given the new action. The same action keeps the choice,
    // another one clears it, and Init then falls back to the first tank.
    if (action != WindowAction) tanks.Choose(nullptr);
    ActionWindow::SetWindowAction(action);
}

void VivariumWindow::Init() {
    ReadTanks();
    // Closes before Instance, the listeners and the bar are touched. Past this line dataProviders
    // has a front.
    if (dataProviders.empty()) return OnCloseClicked();
    Instance = this;
    // The hint is renewed on each change of mode, as it stays hidden while something is being
    // placed.
    Listen(Service<InputManager>()->OnInputModeChanged, [this] {
        if (Service<InputManager>()->IsDefaultInputMode()) picture->ShowObjectPreview(nullptr);
        ShowHint();
    });
    Listen<EntitiesRemovedMessage>([this] { picture->RemoveGoneObjects(); });
    Listen<EntityStateChangedMessage>([this](const auto& message) { picture->ShowAccepted(message.Entity); });
    if (auto* signs = InScene().FindComponent<ParkExpansions>()) signs->OnVisibleButtons(false);
    if (auto* bar = GetCardBar()) bar->ToggleVivariumModi(true);
    const auto* house = WindowAction->DataProvider.Get();
    const CardPointer card = house ? house->Card() : nullptr;
    if (card) titleLabel->SetText(card->Translation());
    tanks.UpdateData(dataProviders);
    if (!tanks.Chosen()) tanks.Choose(&dataProviders.front());
    for (const auto& tank : dataProviders) {
        Listen(tank->Changed, &VivariumWindow::RefreshTanks);
        Listen(tank->AnimalLeft, &VivariumWindow::OnAnimalLeft);
    }
    RefreshTanks();
    constexpr float SecondsBetweenLooks = 5;
    StartTimer(SecondsBetweenLooks);
}

void VivariumWindow::DeInit() {
    // Init may have returned early, or another window may have taken the place since, so a foreign
    // Instance is left alone.
    if (Instance == this) Instance = nullptr;
    if (picture) {
        picture->Clear();
        picture->ShowObjectPreview(nullptr);
    }
    if (auto* signs = InScene().FindComponent<ParkExpansions>()) signs->OnVisibleButtons(true);
    if (auto* bar = GetCardBar()) {
        bar->OnFilterCards({});
        bar->ToggleVivariumModi(false);
    }
    bus->Publish(HideContextMenuMessage(this));
}

void VivariumWindow::ReadTanks() {
    // Cleared first, so that a second call doubles nothing. Disposed entities are sorted out
    // before they are asked for their module, and those without one are left out too.
    dataProviders.clear();
    if (!WindowAction) return;
    for (const GameEntityPointer& entity : WindowAction->Enclosures) {
        auto* tank = entity->Disposed() ? nullptr : entity->GetModule<VivariumDataProvider>();
        if (tank) dataProviders.emplace_back(tank);
    }
    std::ranges::sort(dataProviders, {}, [](const auto& tank) { return tank->Id(); });
}

// --- The chosen tank

void VivariumWindow::OnSelected(SceneObject& control) {
    const auto* tank = tanks.ItemOf(control);
    // A control without a tank, an empty reference and the tank already chosen change nothing, so
    // a second tap doesn't build the picture again.
    if (!tank || !*tank || *tank == tanks.Chosen()) return;
    tanks.Choose(tank);
    bus->Publish(HideContextMenuMessage(this));
    ShowTank();
}

void VivariumWindow::RefreshTanks() {
    for (const auto& tank : dataProviders) {
        if (tank) tank->PreInitView();
    }
    ShowTank();
}

void VivariumWindow::ShowTank() {
    // This call does the work of a rebuild that is still waiting. Left running, that one would
    // draw the tank again a few frames later.
    StopTasks("rebuild");
    VivariumDataProvider* selected = SelectedEnclosureProvider();
    if (!selected) return;
    picture->Show(*selected);
    if (auto* bar = GetCardBar()) {
        const CardType types = CardType::Animal | CardType::Baby | CardType::EnclosureObject;
        bar->OnFilterCards(CardFilter(types, static_cast<int>(selected->Template().EnclosureTypes)));
        bar->Hide();
    }
    RefreshList();
    buttonManager->SetTank(*selected, *this);
    UpdateLabel();
}

// The others swim on.
void VivariumWindow::OnAnimalLeft(VivariumAnimalDataProvider& animal) {
    const bool wasLast = picture->RemoveAnimal(animal);
    if (wasLast) {
        picture->Clear();
        // Ends an earlier wait before the next begins, so the frames are counted from the latest
        // departure and the tank is rebuilt once.
        StopTasks("rebuild");
        Start(RebuildLater(), "rebuild");
    }
    UpdateLabel();
    RefreshList();
}

Task VivariumWindow::RebuildLater() {
    constexpr int Frames = 5;
    for (int frame = 0; frame < Frames; ++frame) co_await EndOfFrame();
    ShowTank();
}

void VivariumWindow::UpdateLabel() {
    const VivariumDataProvider* selected = SelectedEnclosureProvider();
    if (!selected) return;
    const auto animals = selected->Animals();
    // The limit is known from the animals alone, so an empty tank reads "?". With a limit of 6 and
    // 4 animals the label gets 2. The cast keeps the subtraction signed: with size_t, 3 minus 4
    // would wrap around to a huge number instead of giving -1.
    const std::string free =
        animals.empty() ? "?" : std::to_string(animals.front()->MaxRoommates() - static_cast<int>(animals.size()));
    freeSpaceLabel->SetText(Loca::Get("label_vivarium_freespace") + ": " + free);
    const auto* breeding = selected->Owner->GetModule<EnclosureBreedingModule>();
    breedSign->SetActive(breeding && breeding->IsBreeding());
    ShowHint();
}

void VivariumWindow::ShowHint() {
    const VivariumDataProvider* selected = SelectedEnclosureProvider();
    const bool isPlacing = !Service<InputManager>()->IsDefaultInputMode();
    const bool isEmpty = selected && selected->Animals().empty() && !isPlacing;
    emptyHint->SetActive(isEmpty);
    // Spares the search through the cards, and guarantees a selected tank below, since isEmpty
    // includes that.
    if (!isEmpty) return;
    // Unlike the filter in ShowTank, this one leaves out enclosure objects, because they don't end
    // the emptiness.
    const CardFilter residents(CardType::Animal | CardType::Baby,
                               static_cast<int>(selected->Template().EnclosureTypes));
    const Service<ICardManager> cards;
    const bool hasOne = std::ranges::any_of(residents.Filter(cards->GetUserCards()),
                                            [](const CardPointer& card) { return card->Count() > 0; });
    if (hasOne) return emptyHintText->SetText(Loca::Get("vivarium_empty_hint"));
    // Without a card in hand the shop decides: if its first fitting card is for later, the hint
    // names that animal and its level. Otherwise, also when nothing is sold, the general shop hint
    // appears.
    const CardPointer first = CardUtils::FirstSold(residents.Filter(cards->GetShopCards()));
    const bool comesLater = first && CardUtils::IsForLater(*first);
    emptyHintText->SetText(comesLater ? Loca::Get("vivarium_empty_later_hint",
                                                  {{"level", first->Price.MinLevel}, {"animal", first->Translation()}})
                                      : Loca::Get("vivarium_empty_shop_hint"));
}

// --- The list

void VivariumWindow::RefreshList() {
    for (VivariumSlotItem* item : tanks.GetComponents()) item->UpdatePreview();
}

void VivariumWindow::UpdateNeeds() {
    for (VivariumSlotItem* item : tanks.GetComponents()) item->UpdateNeeds();
}

// The animals get hungry while one looks at them.
void VivariumWindow::OnTimerTick() {
    // UpdateLabel ends in ShowHint, so a card gained or used up meanwhile changes the hint by the
    // next tick.
    picture->LoadMissing();
    buttonManager->Refresh();
    UpdateLabel();
}

// --- Previews

void VivariumWindow::LoadAnimalPreview(VivariumAnimalDataProvider& animal, bool isActive) {
    picture->LoadAnimalPreview(animal, isActive);
}

// Null stands for no preview. It is passed on when show is false, the entity is empty or it has no
// such module.
void VivariumWindow::ShowEnclosureObjectPreview(bool show, const GameEntityPointer& entity) {
    picture->ShowObjectPreview(show && entity ? entity->GetModule<VivariumEnclosureObjectDataProvider>() : nullptr);
}

}  // namespace Verantis::Pavilo
