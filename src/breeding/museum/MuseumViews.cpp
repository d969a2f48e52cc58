/*
 * Fills the museum's screens: a page with level and progress, tiles for exhibits and staff, a
 * panel for what is chosen, and the hall that ties them together. One hall class serves both the
 * fossil hunt and the laboratory; its laboratory flag picks models, texts and prices. Refresh is
 * the centre: it settles which exhibit or staff member is chosen, describes it as a MuseumInfo and
 * hands that to the panel. A tap on the panel's button calls the Buy function stored there, and
 * the request it returns is executed. Messages about slots and cards lead back to Refresh.
 */
#include "breeding/museum/MuseumViews.h"

#include <algorithm>

#include "breeding/BreedingPayments.h"
#include "breeding/museum/MuseumManager.h"
#include "breeding/museum/MuseumPayments.h"
#include "breeding/slots/AbstractSlotsMessages.h"
#include "cards/CardImage.h"
#include "cards/CardMessages.h"
#include "cards/ICardManager.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/SoundManager.h"
#include "core/StringUtils.h"
#include "engine/base/Contains.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "park/buildings/StaticBuildingMessages.h"
#include "store/IPaymentManager.h"
#include "ui/parts/CurrencyLabel.h"
#include "ui/parts/ProgressBarWithText.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardPopup.h"
#include "ui/popups/TapShield.h"

namespace Verantis::Pavilo {

static const Views<MuseumHelpPageViewModel, MuseumOverviewViewModel, EraSlotViewModel, MuseumSlotViewModel,
                   MuseumInfoViewModel, MuseumHallViewModel>
    knownMuseumViews;

// The era's id doubles as the stem of its text key: an era "ice" would be looked up as "ice_name".
static std::string EraName(const std::string& era) { return Loca::Get(era + "_name"); }
// A missing card gives an empty name, so callers may pass on CardDna() without a check of their
// own.
static std::string NameOf(const CardPointer& card) { return card ? card->Translation() : ""; }

// --- The overview

void MuseumHelpPageViewModel::Bind(Bindings& bind) { bind("Title", title)("Content", content)("Sprite", sprite); }

// Both texts hang on the page's name: "museum_help_hunt" needs the keys "museum_help_hunt_title"
// and "museum_help_hunt_content".
void MuseumHelpPageViewModel::SetData(const MuseumHelpPage& page) {
    title->SetText(Loca::Get(page.Name + "_title"));
    content->SetText(Loca::Get(page.Name + "_content"));
    sprite->SetSpriteName(page.Picture);
}

void MuseumOverviewViewModel::Bind(Bindings& bind) {
    bind("Level", level)("NextLevel", nextLevel)("Progress", progress)("HelpPages", pages);
}

// The help pages never change and are filled once. Level and progress come from the building,
// which may still be unknown here, so Refresh runs now and again with either message.
void MuseumOverviewViewModel::Init() {
    Listen<UpdateStaticBuildingsMessage>(&MuseumOverviewViewModel::Refresh);
    Listen<AbstractSlotsReadyMessage>(&MuseumOverviewViewModel::Refresh);
    pages.UpdateData({{"museum_help_hunt", "Forscher_icn_Profil"},
                      {"museum_help_fossil", "icon_fossil"},
                      {"museum_help_laboratory", "Laborantin_icn_Profil"},
                      {"museum_help_samples", "icon_dna"}});
    Refresh();
}

// An empty list counts as met, so a price without conditions can be paid at once.
static bool AreMet(const std::vector<PriceCondition>& conditions) {
    return std::ranges::all_of(conditions, &PriceCondition::IsMet);
}

// A price has to exist and be 0: a missing one means that this way isn't offered at all. With
// unmet conditions it doesn't count as free yet.
static bool IsFree(const VOAbstractEraSlotTemplate& first) {
    return first.Price && first.Price->Price == 0 && AreMet(first.Conditions);
}

void MuseumOverviewViewModel::Refresh() {
    const VOStaticBuilding* museum = Service<MuseumManager>()->GetMuseumVo();
    // Until the building is known the labels stay as they are; the messages from Init bring us
    // back here.
    if (!museum) return;
    const auto& [min, max] = museum->LevelXp;
    // The highest level is recognised by a range that has no width. The same test keeps the
    // division below from dividing by zero.
    const bool isHighest = max <= min;
    level->SetText(Loca::Get("museum_level", {{"level", museum->Level}}));
    // Counts from the start of the level, not from zero: with a range of 100 to 300 and 150 points
    // the bar stands at 50 / 200 = 0.25, while the text shows 150 and 300.
    progress->SetProgress(isHighest ? 1 : static_cast<float>(museum->Xp - min) / static_cast<float>(max - min));
    const std::string points = StringUtils::FormatNumber(museum->Xp);
    progress->SetText(isHighest ? points : points + " / " + StringUtils::FormatNumber(max));
    // Widened before adding, so that the sum can't overflow an int.
    const int64_t nextNumber = int64_t{museum->Level} + 1;
    const std::string next = std::to_string(nextNumber);
    const std::string eras = Service<MuseumManager>()->FreeEras(nextNumber);
    const std::string open = Service<MuseumManager>()->FreeEras(museum->Level);
    // The order matters: an era that can be opened at the present level comes before everything
    // else, even at the highest level. Only then follow the note on the highest level and the
    // outlook on the next one, with its eras if it has some.
    nextLevel->SetText(!open.empty()  ? Loca::Get("museum_era_to_open", {{"era", open}})
                       : isHighest    ? Loca::Get("museum_highest_level")
                       : eras.empty() ? Loca::Get("museum_next_level", {{"level", next}})
                                      : Loca::Get("museum_next_level_era", {{"level", next}, {"era", eras}}));
}

// --- Tiles

void EraSlotViewModel::Bind(Bindings& bind) {
    bind("Title", title)("Parts", parts)("Picture", picture)("Lock", lock)("SelectedSprite", selectedSprite);
    bind("Price", price);
}

// The card must not be null, as its count is read without a check. ShowExhibits sees to that by
// leaving out exhibits that have no card for this hall.
void EraSlotViewModel::Show(const EraSlotModel& exhibit, bool laboratory, bool selected) {
    const CardPointer card = laboratory ? exhibit.CardDna() : exhibit.CardFossil();
    const bool isLocked = laboratory ? exhibit.IsDnaLocked() : exhibit.IsFossilLocked();
    title->SetText(NameOf(card));
    picture->SetCard(card);
    // A random card stands for no particular find, so a count would mean nothing. Otherwise 3
    // parts are shown as "3x".
    parts->SetText(card->IsRandom ? "" : std::to_string(card->Count()) + "x");
    lock->SetActive(isLocked);
    // Lock and price exclude each other: what is locked can't be started, so the price of a start
    // would mislead. The price of unlocking appears in the info panel instead.
    price->Host().SetActive(!isLocked);
    price->SetPrice(laboratory ? exhibit.Prototype().PriceDna : exhibit.Prototype().PriceFossil);
    selectedSprite->SetActive(selected);
}

void MuseumSlotViewModel::Bind(Bindings& bind) {
    bind("Portrait", portrait)("Card", card)("StateText", stateText)("Lock", lock)("Pause", pause)("Price", price);
    bind("SelectedSprite", selectedSprite);
}

// The state decides which parts of the tile are seen. Tiles are filled again with other models, so
// every part is switched explicitly, on or off, and nothing remains from the state before.
void MuseumSlotViewModel::Show(const MuseumSlotModel& slot, bool selected) {
    using enum MuseumSlotState;
    const MuseumSlotState state = slot.State();
    portrait->SetSpriteName(PortraitOf(slot));
    portrait->Tint = Color{1, 1, 1, state == Locked ? 0.45F : 1};
    lock->SetActive(state == Locked);
    pause->SetActive(state == Paused);
    card->Host().SetActive(state == Occupied);
    // Only somebody at work has a card to show; in the other states the picture is hidden and
    // keeps its old content.
    if (state == Occupied) card->SetCard(slot.Card());
    price->Host().SetActive(state == Locked);
    if (state == Locked) price->SetPrice(*slot.Prototype().Price);
    stateText->Host().SetActive(state != Locked);
    // Occupied and Paused share the countdown: until the return in one case, until the end of the
    // break in the other. For Locked the text is set too, but its host is hidden above.
    stateText->SetText(state == Free ? Loca::Get("museum_slot_free") : DateUtils::TimeSpanString(slot.SecondsLeft()));
    selectedSprite->SetActive(selected);
}

// --- What is chosen

void MuseumInfoViewModel::Bind(Bindings& bind) {
    bind("Icon", icon)("Card", card)("Title", title)("Text", text)("Time", time)("TimeRow", timeRow);
    bind("Action", action)("DisabledAction", disabledAction)("Price", price);
    bind("ConfirmButton", confirmButton)("ConfirmDisabledButton", confirmDisabledButton);
}

// Shows either the card or the icon, and at most one of the two buttons. An obstacle wins over the
// action: the disabled button then takes the place of the other, and a tap on it explains why.
void MuseumInfoViewModel::Show(const MuseumInfo& info) {
    card->Host().SetActive(info.Card != nullptr);
    icon->Host().SetActive(!info.Card);
    info.Card ? card->SetCard(info.Card) : icon->SetSpriteName(info.Icon);
    title->SetText(info.Title);
    text->SetText(info.Text);
    time->SetText(info.Time);
    timeRow->SetActive(!info.Time.empty());
    confirmButton->SetActive(!info.Action.empty() && info.Obstacle.empty());
    confirmDisabledButton->SetActive(!info.Obstacle.empty());
    // Without an action the captions may stay as they were, as both buttons are hidden: the only
    // description that sets an obstacle, DescribeGenes, sets an action as well.
    if (info.Action.empty()) return;
    action->SetText(Loca::Get(info.Action));
    // Both buttons carry the same caption, so that only their look changes when an obstacle comes
    // or goes.
    disabledAction->SetText(Loca::Get(info.Action));
    price->Host().SetActive(info.Price.has_value());
    if (info.Price) price->SetPrice(*info.Price);
}

// --- The hunt and the laboratory

void MuseumHallViewModel::Bind(Bindings& bind) {
    // Comes from the settings of the bound view, which is how one class can be placed twice, as
    // hunt and as laboratory.
    bind.Setting("laboratory", laboratory);
    bind("EraTab", eraTabs)("StaffTab", staffTab)("Exhibits", exhibits)("Staff", staff);
    // Two names are used a second time: once for the list that fills the tiles, once for the
    // object that is switched on and off as a page.
    bind("Exhibits", exhibitPage)("Staff", staffPage)("Info", infoView);
    bind("ToggleEraTab", &MuseumHallViewModel::ToggleEraTab)("ShowStaff", &MuseumHallViewModel::ShowStaff);
    bind("OnEraSlotClicked", &MuseumHallViewModel::OnEraSlotClicked);
    bind("OnStaffClicked", &MuseumHallViewModel::OnStaffClicked);
    bind("OnActionClicked", &MuseumHallViewModel::OnActionClicked);
    bind("OnDisabledButtonClick", &MuseumHallViewModel::OnDisabledButtonClick);
}

void MuseumHallViewModel::Init() {
    // The delegates have to be in place before the first Refresh at the end, which fills the
    // lists. They read the selection when they run, so they needn't be set again after a tap.
    exhibits.UpdateDelegate = [this](EraSlotViewModel& view, const EraSlotModel& exhibit, int) {
        view.Show(exhibit, laboratory, exhibit.Prototype().SlotId == selectedExhibit);
    };
    staff.UpdateDelegate = [this](MuseumSlotViewModel& view, const MuseumSlotModel& slot, int) {
        view.Show(slot, slot.Prototype().SlotId == selectedStaff);
    };
    Listen<UpdateAbstractSlotMessage>(&MuseumHallViewModel::Refresh);
    Listen<AbstractSlotsReadyMessage>(&MuseumHallViewModel::Refresh);
    Listen<UserCardChangedMessage>(&MuseumHallViewModel::Refresh);
    Listen<AbstractSlotUnlockedMessage>(&MuseumHallViewModel::WelcomeEra);
    Listen<AbstractSlotStartedMessage>(&MuseumHallViewModel::SeeThemOff);
    // The hall opens with the exhibits of the first era. Without a selected era the filter in
    // ShowExhibits would compare with an empty group.
    showsStaff = false;
    selectedEra = SlotGroup::All[0];
    StartTimer(1);
    Refresh();
}

void MuseumHallViewModel::OnTimerTick() {
    // Only the staff page has countdowns; the durations next to the exhibits are fixed, so there
    // is nothing to renew there.
    if (showsStaff) Refresh();
}

const std::vector<MuseumSlotModel>& MuseumHallViewModel::StaffModels() const {
    // Hands on the manager's own list instead of a copy. Keep no pointers into it beyond the call
    // at hand, as the museum can be read anew.
    const Service<MuseumManager> museum;
    return laboratory ? museum->DnaSlotModels() : museum->FossilSlotModels();
}

// The chosen one of a list, or its first.
template <class Model>
static const Model* Chosen(const std::vector<Model>& models, int& id) {
    // An empty list leaves the id alone, so an earlier choice comes back when its model does.
    if (models.empty()) return nullptr;
    auto found = std::ranges::find(models, id, [](const Model& model) { return model.Prototype().SlotId; });
    // The old choice is missing after a change of era, for example, or at the start, when the id
    // is 0. The first entry then takes over.
    if (found == models.end()) found = models.begin();
    // Written back to the caller, so that the tile that gets marked is the one the panel
    // describes. The pointer returned lives only as long as the list.
    id = found->Prototype().SlotId;
    return &*found;
}

// Brings the whole hall in line with its fields. Handlers change showsStaff, selectedEra or a
// selected id first and then call this, instead of touching the views themselves.
void MuseumHallViewModel::Refresh() {
    for (size_t era = 0; era < eraTabs.size(); ++era) {
        // Tabs are matched by position, so they have to be bound in the order of SlotGroup::All,
        // and there can't be more of them than eras. While the staff is shown no era is lit.
        eraTabs[era]->SetValue(!showsStaff && selectedEra == SlotGroup::All[era]);
    }
    staffTab->SetValue(showsStaff);
    exhibitPage->SetActive(!showsStaff);
    staffPage->SetActive(showsStaff);
    showsStaff ? ShowStaffModels() : ShowExhibits();
    // Has to come last, as the line before it fills info.
    infoView->Show(info);
}

void MuseumHallViewModel::ShowExhibits() {
    std::vector<EraSlotModel> shown;
    std::ranges::copy_if(
        Service<MuseumManager>()->EraSlotModels(), std::back_inserter(shown), [this](const auto& each) {
            // Exhibits without a card for this hall are left out, such as those without genes in
            // the laboratory. The tiles rely on this.
            return each.Prototype().Group == selectedEra && (laboratory ? each.CardDna() : each.CardFossil());
        });
    // Points into the local list and must not outlive this method. The descriptions therefore copy
    // the exhibit into their Buy functions.
    const EraSlotModel* chosen = Chosen(shown, selectedExhibit);
    info = !chosen ? MuseumInfo() : laboratory ? DescribeGenes(*chosen) : DescribeHunt(*chosen);
    // After Chosen, because the tiles compare themselves with selectedExhibit, which may just have
    // moved to the first entry.
    exhibits.UpdateData(shown);
}

void MuseumHallViewModel::ShowStaffModels() {
    const MuseumSlotModel* chosen = Chosen(StaffModels(), selectedStaff);
    info = chosen ? Describe(*chosen) : MuseumInfo();
    staff.UpdateData(StaffModels());
}

void MuseumHallViewModel::ShowStaff() {
    showsStaff = true;
    Refresh();
}

// While somebody waits, the player may go on sending them out. The last one is seen to go among the others: there the
// next tap in a row would pay for the way home.
void MuseumHallViewModel::SeeThemOff(const AbstractSlotStartedMessage& started) {
    if (laboratory != (started.Type == AbstractSlotType::Dna)) return;  // The player has gone on to the other.
    // Chosen in either case, so that the staff page shows the one who has just left, whether it
    // opens now or later.
    selectedStaff = started.SlotId;
    const auto waits = [](const MuseumSlotModel& slot) { return slot.State() == MuseumSlotState::Free; };
    // With two explorers of whom one is still Free, a banner is enough and the exhibits stay in
    // view for the next start. When nobody is Free the staff page opens instead.
    if (std::ranges::any_of(StaffModels(), waits)) {
        const char* const text = laboratory ? "museum_dna_gatherer_working" : "museum_fossil_hunt_on_expedition";
        const char* const portrait = laboratory ? "Laborantin_icn_Profil" : "Forscher_icn_Profil";
        bus->Publish(NoteBanner(this, {.Title = Loca::Get(text), .Icon = portrait}));
        return;
    }
    ShowStaff();
    bus->Publish(ShieldTapsMessage(this, 1));
}

void MuseumHallViewModel::OnEraSlotClicked(SceneObject& control) {
    // When the control belongs to no item the selection stays, and Refresh merely puts the display
    // right.
    if (const EraSlotModel* exhibit = exhibits.ItemOf(control)) selectedExhibit = exhibit->Prototype().SlotId;
    Refresh();
}

void MuseumHallViewModel::OnStaffClicked(SceneObject& control) {
    if (const MuseumSlotModel* slot = staff.ItemOf(control)) selectedStaff = slot->Prototype().SlotId;
    Refresh();
}

void MuseumHallViewModel::OnActionClicked() {
    // Two things can be missing: the function, when nothing can be done, and the request, which
    // Start leaves null when nobody is free. An empty function must not be called, as it would
    // throw.
    const auto request = info.Buy ? info.Buy() : nullptr;
    if (request) return purchase.Execute(request);
    const std::string text = laboratory ? "museum_lab_assistant_not_available" : "museum_fossil_hunt_not_available";
    ShowPopup(Loca::Get(text + "_content"), Loca::Get(text + "_title"),
              laboratory ? "Laborantin_icn_Profil" : "Forscher_icn_Profil");
}

void MuseumHallViewModel::OnDisabledButtonClick() {
    // The disabled button is only seen with an obstacle, so there is a text to show here.
    ShowPopup(info.Obstacle, Loca::Get("museum_window_title"), "MuseumWindow_icn");
}

// --- Eras

void MuseumHallViewModel::ToggleEraTab(SceneObject& /*control*/, const std::string& era) {
    // Remembered even while the era is closed, so that WelcomeEra knows where to go once the
    // player has unlocked it. For a closed era ShowWantedEra only refreshes, which sets the tapped
    // tab back to the era that is really shown.
    wantedEra = era;
    if (!Service<MuseumManager>()->IsEraUnlocked(era)) ShowUnlockNotification(era);
    ShowWantedEra();
}

// At once, or when the player has unlocked it.
void MuseumHallViewModel::ShowWantedEra() {
    if (Service<MuseumManager>()->IsEraUnlocked(wantedEra)) {
        // Taking the wish away along with the switch keeps a later unlock from jumping to this era
        // again.
        selectedEra = std::exchange(wantedEra, "");
        showsStaff = false;
    }
    Refresh();
}

void MuseumHallViewModel::WelcomeEra() {
    // The banner needs the name of the wanted era, so it goes out before ShowWantedEra, which
    // clears that name.
    if (Service<MuseumManager>()->IsEraUnlocked(wantedEra)) {
        Service<ISoundManager>()->PlaySound(Sounds::Success);
        bus->Publish(NoteBanner(this, {.Title = Loca::Get("museum_era_opened_title"),
                                       .Content = Loca::Get("museum_era_opened", {{"era", EraName(wantedEra)}}),
                                       .Icon = "icon_fossil",
                                       .ShowFireworks = true}));
    }
    ShowWantedEra();
}

// Each price has a condition of its own.
static std::vector<std::shared_ptr<NotificationButton>> UnlockButtons(const EraSlotTemplatePointer& first) {
    std::vector<std::shared_ptr<NotificationButton>> buttons;
    const auto offer = [&](const std::optional<VOPrice>& price, const std::vector<PriceCondition>& conditions,
                           bool other) {
        // A way without a price isn't offered, so the popup may have two buttons, one or none.
        if (!price) return;
        // The function runs when the player taps, long after this method has returned. It
        // therefore holds its own copy of the template pointer; a reference would dangle.
        auto button = std::make_shared<PriceNotificationButton>(*price, [first, other](auto&, const VOPrice& chosen) {
            Service<IPaymentManager>()->ExecuteRequest(std::make_shared<UnlockMuseumSlotRequest>(first, chosen, other));
        });
        // A button whose conditions aren't met is still shown, but disabled, so the player sees
        // that this way exists.
        button->SetEnabled(AreMet(conditions));
        buttons.push_back(button);
    };
    offer(first->Price, first->Conditions, false);
    // With a price of 0 and its conditions met there is only the free button. With the same price
    // but a level still too low, that button is disabled and the alternative is offered beside it.
    if (!IsFree(*first)) offer(first->AlternatePrice, first->AlternateConditions, true);  // Nobody pays by mistake.
    return buttons;
}

void MuseumHallViewModel::ShowUnlockNotification(const std::string& era) {
    const auto& models = Service<MuseumManager>()->EraSlotModels();
    const auto found = std::ranges::find_if(models, [&](const EraSlotModel& exhibit) {
        // An era is opened through its exhibit with the number 0, whose prices and conditions
        // stand for the whole era. Without such an exhibit no popup appears.
        return exhibit.Prototype().Group == era && exhibit.Prototype().Number == 0;
    });
    if (found == models.end()) return;
    const EraSlotTemplatePointer first = found->PrototypePointer();
    // Reads the level from the first condition alone, so the level has to stand at the front of
    // the list. An Amount of 5 gives "5"; no conditions at all give "1".
    const auto levelOf = [](const std::vector<PriceCondition>& conditions) {
        return std::to_string(conditions.empty() ? 1 : conditions.front().Amount);
    };
    const TextTokens tokens{{"name", EraName(era)},
                            {"minLevelFree", levelOf(first->Conditions)},
                            {"minLevel", levelOf(first->AlternateConditions)}};
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("unlock_era_title"),
                        .Content = Loca::Get("unlock_era_content", tokens),
                        .Picture = CardImage::Of(found->CardFossil()),
                        .Closes = true},
                       UnlockButtons(first)));
}

// --- What can be done

// With the first who is free; null when nobody is.
std::function<std::shared_ptr<IPaymentRequest>()> MuseumHallViewModel::Start(const EraSlotModel& exhibit) const {
    // The exhibit is captured by value, since the list it comes from is gone after ShowExhibits.
    // Who is free is looked up only on the tap, because that can change while the panel is open.
    return [this, exhibit]() -> std::shared_ptr<IPaymentRequest> {
        const auto& models = StaffModels();
        // Stricter than the state alone: MayTakeTask also refuses somebody whose slot is still
        // active.
        const auto free = std::ranges::find_if(models, &MuseumSlotModel::MayTakeTask);
        return free == models.end() ? nullptr : std::make_shared<StartMuseumSlotRequest>(*free, exhibit);
    };
}

static std::string PartsText(const CardPointer& card) {
    // Neither a missing nor a random card has parts to count. The text brings its own line break,
    // so an empty one leaves no blank line behind.
    if (!card || card->IsRandom) return "";
    TextTokens tokens = PartTokens(*card);
    tokens.emplace_back("card", card->Translation());
    return Loca::Get("museum_card_amount", tokens) + "<br>";
}

static std::string ReadyText(const CardPointer& card) {
    return card && AwaitsAssembly(card) ? Loca::Get("museum_parts_ready") + "<br>" : "";
}

static std::string XpText(int xp, const CardPointer& card) {
    return Loca::Get("museum_xp", {{"xp", xp}, {"card", NameOf(card)}});
}

MuseumInfo MuseumHallViewModel::DescribeHunt(const EraSlotModel& exhibit) const {
    const VOAbstractEraSlotTemplate& wanted = exhibit.Prototype();
    MuseumInfo hunt{.Card = exhibit.CardFossil(), .Title = NameOf(exhibit.CardFossil())};
    hunt.Text = PartsText(hunt.Card) + ReadyText(hunt.Card) + XpText(wanted.XpFossil, hunt.Card);
    // For a locked exhibit the text is replaced, the price is that of unlocking, and Time stays
    // empty, which hides its row in the panel.
    if (exhibit.IsFossilLocked()) {
        hunt.Text = Loca::Get("museum_fossil_hunt_locked_info");
        hunt.Action = "museum_unlock";
        hunt.Price = wanted.Price;
        hunt.Buy = [exhibit] { return UnlockEraSlotRequest(exhibit); };
        return hunt;
    }
    hunt.Time = DateUtils::DurationString(wanted.DurationFossil);
    hunt.Action = "museum_start_hunt";
    hunt.Price = wanted.PriceFossil;
    hunt.Buy = Start(exhibit);
    return hunt;
}

MuseumInfo MuseumHallViewModel::DescribeGenes(const EraSlotModel& exhibit) const {
    const VOAbstractEraSlotTemplate& wanted = exhibit.Prototype();
    const std::string bone = NameOf(exhibit.CardFossil());
    // Shows 0 as soon as no bone can be used, even if the card counts some. The colour below
    // follows this number, so text and obstacle agree.
    const int bones = exhibit.IsDnaUsable() ? exhibit.CardFossil()->Count() : 0;
    MuseumInfo work{.Card = exhibit.CardDna(), .Title = NameOf(exhibit.CardDna())};
    work.Text = PartsText(work.Card) + ReadyText(work.Card) +
                Loca::Get("museum_dna_gatherer_parts",
                          {{"card", bone}, {"color", bones > 0 ? "[01519B]" : "[D0402B]"}, {"amount", bones}}) +
                "<br>" + XpText(wanted.XpDna, work.Card);
    work.Time = DateUtils::DurationString(wanted.DurationDna);
    work.Action = "museum_start_gathering";
    work.Price = wanted.PriceDna;
    work.Buy = Start(exhibit);
    // The lock is checked first: while the skeleton is missing from the park, a hint about missing
    // bones would lead the player astray. Action and Buy are set regardless; the obstacle hides
    // the button that would use them.
    if (exhibit.IsDnaLocked()) {
        work.Obstacle = Loca::Get("museum_dna_gatherer_locked_info", {{"fossil_card", bone}});
    } else if (!exhibit.IsDnaUsable()) {
        work.Obstacle = Loca::Get("museum_dna_gatherer_locked_info_card_missing", {{"card", bone}});
    }
    return work;
}

// What the work brings.
static std::string GainOf(const MuseumSlotModel& slot) {
    const EraSlotModel* exhibit = slot.EraSlot();
    // Somebody without a known exhibit brings nothing that could be named.
    if (!exhibit) return "";
    const int xp = slot.IsExplorer() ? exhibit->Prototype().XpFossil : exhibit->Prototype().XpDna;
    return PartsText(slot.Card()) + XpText(xp, slot.Card());
}

static std::string RelativesOf(const MuseumSlotModel& slot) {
    std::string names;
    const EraSlotModel* exhibit = slot.EraSlot();
    if (!exhibit) return names;
    const std::vector<int>& relatives = exhibit->Prototype().DnaAnimalIds;
    // Goes through the cards rather than the ids, so the names follow the order of the cards, and
    // an id without a card is passed over.
    for (const CardPointer& card : Service<ICardManager>()->GetCards()) {
        if (!Contains(relatives, card->Id)) continue;
        // The comma goes before each name but the first, so none is left over at the end.
        names += (names.empty() ? "" : ", ") + card->Translation();
    }
    return names;
}

MuseumInfo MuseumHallViewModel::Describe(const MuseumSlotModel& slot) const {
    using enum MuseumSlotState;
    // Stems of text keys. Both halls share the endings except for the one at work:
    // "museum_dna_gatherer_working", but "museum_fossil_hunt_on_expedition".
    const std::string texts = laboratory ? "museum_dna_gatherer" : "museum_fossil_hunt";
    const std::string times = laboratory ? "museum_dna_time" : "museum_fossil_time";
    const TextTokens time{{"time", DateUtils::TimeSpanString(slot.SecondsLeft())}};
    MuseumInfo person{.Icon = PortraitOf(slot)};
    switch (slot.State()) {
        case Locked:
            person.Text = Loca::Get(texts + "_unlock");
            person.Action = "museum_hire";
            person.Price = slot.Prototype().Price;
            // The slot is copied into this function and the ones below, because info outlives the
            // call and the list of models may be replaced before the tap.
            person.Buy = [slot] { return UnlockStaffRequest(slot); };
            break;
        case Free:
            // No action here, so the panel shows no button: work is started from an exhibit, not
            // from the person.
            person.Text = Loca::Get(texts + "_waiting");
            break;
        case Occupied:
            person.Card = slot.Card();
            person.Title = NameOf(person.Card);
            person.Text = Loca::Get(texts + (laboratory ? "_working" : "_on_expedition"), {{"card", person.Title}});
            person.Text += "<br>" + GainOf(slot);
            if (laboratory) {
                person.Text += "<br>" + Loca::Get(texts + "_slot_description", {{"animals", RelativesOf(slot)}});
            }
            person.Time = Loca::Get(times + "_back", time);
            person.Action = "museum_finish";
            // Worked out anew with every Refresh, as is the time, so both are renewed by the timer
            // while the staff page is open.
            person.Price = FinishPrice(slot);
            person.Buy = [slot] { return std::make_shared<FinishMuseumSlotRequest>(slot); };
            break;
        case Paused:
            person.Icon = "Kaffeetasse_icn";
            person.Text = Loca::Get(texts + "_pause");
            person.Time = Loca::Get(times + "_free", time);
            person.Action = "museum_reactivate";
            person.Price = ReactivatePrice(slot);
            person.Buy = [slot] { return std::make_shared<ReactivateMuseumSlotRequest>(slot); };
            break;
    }
    return person;
}

}  // namespace Verantis::Pavilo
