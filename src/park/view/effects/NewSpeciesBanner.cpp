/*
 * Queues things that are new to the player's zoo and shows them one at a time on a banner. Meet
 * decides whether something built deserves it and notes how long it counts as news. OnFrame then
 * waits until nothing is in the way, calls Show for the first in the queue, and calls Hide when it
 * has been seen or something else gets in front.
 */
#include "park/view/effects/NewSpeciesBanner.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "core/Initializer.h"
#include "core/ServiceLocator.h"
#include "core/SoundManager.h"
#include "engine/app/Application.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Label.h"
#include "park/model/EffectMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/view/InputManager.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

static const Views<NewSpeciesBanner> knownNewSpeciesBanner;

constexpr float LongEnough = 4;  // Seconds.

void NewSpeciesBanner::Bind(Bindings& bind) {
    bind("Content", content)("Picture", picture)("Name", name)("Female", female);
}

void NewSpeciesBanner::OnAwake() {
    bus->Subscribe<GameEntityBuiltMessage>(this, &NewSpeciesBanner::Meet);
    bus->Subscribe<DeInitializeApplicationMessage>(this, [this](const auto&) {
        // Nobody from the old session may be announced in the next one.
        newcomers.clear();
        content->SetActive(false);
    });
}

static bool IsGreat(const VOCard& card) {
    constexpr CardType Always = CardType::Animal | CardType::Baby | CardType::EnclosureBuilding | CardType::Landmark;
    return Overlaps(card.Type, Always) || (card.Type == CardType::Decoration && card.Rarity >= CardRarity::Rare);
}

void NewSpeciesBanner::Meet(const GameEntityBuiltMessage& message) {
    const auto* thing = message.Entity->GetModule<ParkObjectDataProvider>();
    const auto* animal = message.Entity->GetModule<AnimalDataProvider>();
    const CardPointer card = thing ? Service<ICardManager>()->GetCard(thing->CardId()) : nullptr;
    // IsNew comes last because it also remembers the card as greeted; it must not do so for cards
    // that get no banner.
    if (!card || !IsGreat(*card) || !IsNew(*thing, *card)) return;
    constexpr double Recently = 20;
    if (!content->Active()) newcomers.clear();  // The player has gone on to this one.
    // The female picture needs both a female animal and a card that has such a sprite.
    newcomers.push_back(
        {card, animal && animal->Gender() == AnimalGender::Female && CardUtils::GetFemaleImageSprite(*card)});
    areNewUntil = RealTime() + Recently;
    bus->Publish(ShowEffectMessage(this, EffectType::SpawnEmployeeEffect, {}, {}, message.Entity));
}

// The device remembers whom it has greeted. On another one, who lives here already is no news.
bool NewSpeciesBanner::IsNew(const ParkObjectDataProvider& thing, const VOCard& card) const {
    const std::string setting = "greeted_" + card.Name;
    if (WasAnnounced(setting.c_str(), card.Name)) return false;
    // The card is remembered even if the search below finds another one, so that search is made
    // only once per card on a device.
    RememberAnnounced(setting.c_str(), card.Name);
    return std::ranges::none_of(
        Service<IInstanceManager>()->Own().EntityManager->GetEntities(), [&](const auto& entity) {
            const auto* other = entity->template GetModule<ParkObjectDataProvider>();
            return other && other != &thing && other->CardId() == card.Id && other->IsServerKnown();
        });
}

// It waits for an end of whatever else the player looks at, but not for long. Popups don't count: a new level often
// comes with a new species.
void NewSpeciesBanner::OnFrame(float gameSeconds) {
    if (newcomers.empty()) return;
    const PopupManager* popups = PopupManager::Instance();
    // Before it appears, whatever covers the park holds the banner back; once it is shown, only an
    // overlay does.
    const bool isCovered = popups && (content->Active() ? popups->IsOverlayShown() : popups->CoversPark());
    const bool isPlacing = !Service<InputManager>()->IsDefaultInputMode();
    constexpr double AfterPopup = 5;
    // While covered, the news stays fresh for at least 5 more seconds: a popup closed at 100
    // leaves time until 105. The maximum keeps a later end that was already set.
    if (isCovered) areNewUntil = std::max(areNewUntil, RealTime() + AfterPopup);
    const Service<IInstanceManager> parks;
    const bool isAtHome = parks->IsOwn() && !parks->Switching();
    if (Navigator::IsWindowOpen() || isCovered || isPlacing || !isAtHome) return Hide();
    // When the time has run out, the whole queue is dropped, not just its first entry.
    if (!content->Active()) return RealTime() < areNewUntil ? Show(newcomers.front()) : newcomers.clear();
    shownFor += gameSeconds;
    if (shownFor >= LongEnough) Hide();
}

// Otherwise it comes again.
void NewSpeciesBanner::Hide() {
    constexpr float TimeToSee = 1;
    // OnFrame also calls this while the banner is hidden, and shownFor then still holds the time
    // of the last showing. Without the test for Active, newcomers that nobody has seen would be
    // removed. One interrupted after 0.6 seconds stays first in the queue and is shown again if it
    // is still news.
    if (content->Active() && shownFor >= TimeToSee) newcomers.erase(newcomers.begin());
    content->SetActive(false);
}

void NewSpeciesBanner::Show(const Newcomer& newcomer) {
    shownFor = 0;
    if (auto* popups = PopupManager::Instance()) {
        popups->LetWatch(LongEnough);
        popups->PutBannerAside();
    }
    picture->SetCard(newcomer.Card, newcomer.HasFemaleLook);
    female->SetActive(newcomer.HasFemaleLook);
    name->SetText(newcomer.Card->Translation());
    content->SetActive(true);
    TweenFrom(*content, TweenProperty::Scale, {0.5F, 0.5F, 1}, {.Duration = 0.4F, .Shape = Ease::BackOut});
    Service<ISoundManager>()->PlaySound(Sounds::Success);
}

}  // namespace Verantis::Pavilo
