/*
 * Shows what a payment has brought, lets the player choose between packages of cards, and lists
 * the contents of a package. ProcessData fills a popup from its data, and the popups about a
 * finished payment also ask for a fresh balance. In the selection, OnClick stores the choice and
 * frees the button, SetFetched reports the chosen group to the back end, and AddPaymentCards hands
 * out the cards once that has succeeded.
 */
#include "store/PaymentPopups.h"

#include "backend/Balance.h"
#include "cards/ICardManager.h"
#include "core/ICoroutineStarter.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "ui/parts/RemoteImage.h"

namespace Verantis::Pavilo {

static const Views<PaymentSuccessfulNotification, PaymentSelectionEntry, PaymentSelectionNotification,
                   PaymentSelectionInfoNotification>
    knownPaymentPopups;

namespace {

// Ordinary cards go to the card manager at once with their counts. Cards of features are left out
// and come with a later refresh: a package of one feature card and two copies of another card adds
// the two now and refreshes once after the pause.
void AddPaymentCards(const PaymentSelectionEntryData& chosen) {
    const Service<ICardManager> manager;
    bool hasFeature = false;
    for (const auto& [card, count] : FindRewardCards(chosen.Cards)) {
        if (card->Type == CardType::Feature) hasFeature = true;
        if (card->Type != CardType::Feature) manager->AddCard(*card, count);
    }
    if (!hasFeature) return;
    constexpr double Pause = 5;  // The back end takes a moment to open what the card of a feature brings.
    // Captures nothing and asks for the manager when it runs, so it doesn't depend on the popup,
    // which may have closed by then.
    const auto refresh = [] { Service<ICardManager>()->RefreshCards(); };
    Service<ICoroutineStarter>()->StartCoroutine(RunAfter(Seconds(Pause), refresh));
}

}  // namespace

// --- Diamonds have arrived

void PaymentSuccessfulNotification::Bind(Bindings& bind) {
    bind("Illustration", image)("Content", text)("CardsTitle", cardsTitle)("Cards", cards);
}

void PaymentSuccessfulNotification::ProcessData(PaymentSuccessfulNotificationData& data) {
    BackendNotification::ProcessData(data);
    image->SetSpriteName(data.Icon);
    text->SetText(data.Content);
    cardsTitle->SetText(data.CardsTitle);
    const std::vector<RewardCards> found = FindRewardCards(data.Cards);
    // Goes by the cards that were found, not by the ids that were sent, so the heading never
    // stands over an empty list.
    cardsTitle->Host().SetActive(!found.empty());
    cards.UpdateData(found);
    // The popup has the amount just as text; the balance itself has to come from the back end.
    Service<IBalanceProvider>()->RefreshBalance();
}

// --- A package to choose

void PaymentSelectionEntry::Bind(Bindings& bind) {
    bind("Toggle", toggle)("Package", package)("WholePackage", wholePackage)("Picture", picture)("Text", text);
}

void PaymentSelectionEntry::SetData(const PaymentSelectionEntryData& data) {
    // Matches the empty choice that ProcessData starts with: no package is marked beforehand.
    toggle->SetValue(false);
    package->SetData(data);
    ShowPicture(data);
}

// Packages of many cards have one of their own, named after them: "102_301_861__card.png". Without one each card
// shows its own.
void PaymentSelectionEntry::ShowPicture(const PaymentSelectionEntryData& data) {
    constexpr size_t Many = 3;
    std::string name;
    // Each id brings its own underscore and the ending below adds another, hence the two before
    // "card". Changing either would miss the pictures.
    for (const auto& [id, count] : data.Cards) name += std::to_string(id) + "_";
    std::string lines;
    for (const RewardCards& cards : FindRewardCards(data.Cards)) lines += (lines.empty() ? "" : "\n") + cards.Text();
    text->SetText(lines);
    const auto show = [this](bool isThere) {
        wholePackage->SetActive(isThere);
        package->Host().SetActive(!isThere);
    };
    // Counts different cards, not copies: two cards with three copies each are still two, and are
    // shown one by one.
    const bool isMany = data.Cards.Size() >= Many;
    show(isMany);  // Nothing moves when the picture comes.
    // The outcome goes to the same function, so a picture that isn't there brings back the single
    // cards, which SetData has already filled.
    RemoteImage::Show(*picture, isMany ? "images/packageCardimages/" + name + "_card.png" : "", show);
}

void PaymentSelectionNotification::Bind(Bindings& bind) {
    bind("Content", text)("OkayButton", okayButton)("Entries", entries);
    bind("OnClick", &PaymentSelectionNotification::OnClick);
}

void PaymentSelectionNotification::ProcessData(PaymentSelectionNotificationData& data) {
    BackendNotification::ProcessData(data);
    // The old choice and the usable button have to go together: SetFetched reads the choice with
    // value(), which throws when there is none.
    choice.reset();
    entries.UpdateData(data.Entries);
    okayButton->SetUsable(false);
    text->SetText(Loca::Get("payment_selection_amount_label", {{"amount", data.Coins}}) + data.Content);
    Service<IBalanceProvider>()->RefreshBalance();
}

void PaymentSelectionNotification::OnClick(SceneObject& control) {
    // A toggle that goes off is ignored. Otherwise the package just left could replace the new
    // choice.
    if (!Need(control.Get<Toggle>()).Value()) return;
    choice = *entries.ItemOf(control);
    okayButton->SetUsable(true);
}

// The cards are the player's when the back end has agreed.
void PaymentSelectionNotification::SetFetched() {
    // The callback holds its own copy, as the answer may come when the popup and its choice are
    // gone.
    const PaymentSelectionEntryData chosen = choice.value();
    Service<IBackendNotificationManager>()->SetNotificationFetched(id, Json::Object({{"group", chosen.GroupId}}), this,
                                                                   [chosen] { AddPaymentCards(chosen); });
}

// --- What is in a package

void PaymentSelectionInfoNotification::Bind(Bindings& bind) {
    bind("Entries", entries);
    entries.UpdateDelegate = [](PaymentInfoEntry& entry, const PaymentSelectionEntryData& group, int index) {
        entry.SetData(group);
        // The first package stands alone, and those after it are marked as alternatives: of three,
        // the second and third.
        entry.SetAlternative(index > 0);
    };
}

void PaymentSelectionInfoNotification::ProcessData(PaymentSelectionInfoNotificationData& data) {
    entries.UpdateData(data.Entries);
}

}  // namespace Verantis::Pavilo
