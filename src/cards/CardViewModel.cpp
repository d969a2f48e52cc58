/*
 * Fills one card tile. SetCard stores the card and Refresh derives what the tile shows from it, so
 * a change of level or stock needs no more than another Refresh. The lock is worked out first
 * because the background depends on it. Guild cards then branch off to ShowGuildCard, while others
 * go on to parts, space, rarity, stack size, count and description. Texts pass through Tell, where
 * an empty string hides the control.
 */
#include "cards/CardViewModel.h"

#include "backend/IGameConstants.h"
#include "backend/ILevel.h"
#include "cards/AnimalInfoComponent.h"
#include "cards/BreedingCardInfo.h"
#include "cards/CardImage.h"
#include "cards/CardUtils.h"
#include "cards/LockComponent.h"
#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/data/Text.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "social/guilds/IGuildManager.h"
#include "ui/parts/CurrencyLabel.h"
#include "ui/parts/ToolTip.h"
#include "ui/parts/TutorialButton.h"

namespace Verantis::Pavilo {

static const Views<CardViewModel> knownCardViewModel;

namespace {

// In small letters. What this client doesn't know yet looks common.
std::string RarityOf(const VOCard& card) {
    const CardRarity rarity = card.Rarity.value_or(CardRarity::Common);
    return LowerCase(EnumName(IsEnumMember(rarity) ? rarity : CardRarity::Common));
}

// An empty result hides the label: Times(1, 2) gives "", Times(1, 1) gives "1x".
std::string Times(int count, int from) { return count >= from ? StringUtils::FormatNumber(count) + "x" : ""; }

// What it takes up, or offers.
std::string SpaceOf(const VOCard& card) {
    const auto breeding = card.Type == CardType::Animal ? card.GetCardInfo<BreedingCardInfo>() : nullptr;
    // An animal without breeding info passes this line and ends with an empty text at the last
    // return.
    if (breeding) return breeding->RequiredSpace == "0" ? "" : breeding->RequiredSpace;  // Tanks count heads.
    if (card.Type == CardType::Enclosure) return card.FreeSpace;
    return card.Type == CardType::EnclosureObject ? card.Dimension : "";
}

}  // namespace

void CardViewModel::Bind(Bindings& bind) {
    bind("Background", background)("Picture", picture);
    bind.Optional("Title", title).Optional("Count", count).Optional("RarityName", rarityName);
    bind.Optional("CardDescription", description)
        .Optional("AboutAnimal", aboutAnimal)
        .Optional("NeededEnclosureSpace", neededSpace);
    bind.Optional("StackSize", stackSize).Optional("PartsLabel", partsLabel).Optional("CurrencyLabel", price);
    bind.Optional("Lock", lock).Optional("AnimalInfo", animalInfo).Optional("SelectedSprite", selectedSprite);
    bind.Optional("StateOccupied", stateOccupied).Optional("StateEmpty", stateEmpty).Optional("Fence", fence);
}

void CardViewModel::SetCard(const CardPointer& value) {
    // Null counts as id 0, so emptying a place is a replacement too, while a fresh object with the
    // same id is not. OnCardReplaced runs before the assignment, so an override still finds the
    // old card in Card().
    const bool isAnother = (card ? card->Id : 0) != (value ? value->Id : 0);
    if (isAnother) OnCardReplaced();
    card = value;
    if (card) TutorialButton::Name(Host(), EnumName(card->Type));
    Refresh();
}

void CardViewModel::SetSelected(bool value) {
    selected = value;
    TutorialButton::MarkInUse(Host(), value);
    if (selectedSprite) selectedSprite->SetActive(value);
}

void CardViewModel::SetActiveInSwipeList(bool value) {
    Host().SetName(card ? card->Name + (value ? "_active" : "_inactive") : "");
}

void CardViewModel::Tell(const Ref<Widget>& control, const std::string& text) {
    if (!control) return;
    Need(control->Host().GetBelow<Label>(true)).SetText(text);
    // Hiding the control instead of the label takes a surrounding badge away together with its
    // text.
    control->SetShown(!text.empty());
}

void CardViewModel::Refresh() {
    // With a StateEmpty part the tile stays and swaps its two states; without one the whole tile
    // disappears when the card is null.
    if (stateEmpty) {
        stateEmpty->SetActive(!card);
        if (stateOccupied) stateOccupied->SetActive(card != nullptr);
    } else {
        Host().SetActive(card != nullptr);
    }
    // The steps below dereference the card without a test of their own, so null has to leave here.
    if (!card) return Tell(title, "");
    // Must come before ShowLock, which reads locked and mayUnlock.
    FindLock();
    ShowLock();
    // A card with IsEmpty set is an object and not null: its tile stays visible, but without a
    // picture.
    picture->SetCard(card->IsEmpty ? nullptr : card);
    Tell(title, card->Translation());
    if (fence) fence->SetActive(Overlaps(card->Type, CardType::EnclosureObject | CardType::EnclosureDecoration));
    if (price) price->SetPrice(ShownPrice());
    if (price) price->Host().SetActive(ShowsPrice());
    if (IsOfGuild()) return ShowGuildCard();
    const bool isPart = card->RedeemCardId.has_value();
    Tell(partsLabel, isPart && card->Parts ? std::to_string(*card->Parts) : "");
    Tell(neededSpace, isPart ? "" : SpaceOf(*card));
    Tell(rarityName, card->Rarity ? Loca::Get("card_rarity_" + RarityOf(*card)) : "");
    Tell(stackSize, Times(card->StackSize, 2));
    RefreshCount();
    ShowDescription();
}

void CardViewModel::RefreshCount() { Tell(count, Times(ShownCount(), 1)); }

// Both lie in the same place. With much room an animal's words stand below what one wants to know of it.
void CardViewModel::ShowDescription() {
    // Show's result decides between the two places for text. A layout without AnimalInfo uses the
    // plain description for animals too, with their homes below it.
    const bool isAnimal = animalInfo && animalInfo->Show(card);
    Tell(aboutAnimal, isAnimal ? card->ReplacedDescription() : "");
    if (description && !isAnimal) {
        const std::string homes = CardUtils::HomesText(*card);
        Tell(description, card->ReplacedDescription() + (homes.empty() ? "" : "\n\n" + homes));
    } else {
        Tell(description, "");
    }
    auto* explanation = Host().Get<ToolTip>();
    if (!explanation) return;
    explanation->Text =
        card->Name.empty() ? "" : card->Translation() + ToolTip::ToolTipBodyKeyword + card->Description();
}

void CardViewModel::ShowGuildCard() {
    for (const Ref<Widget>& control : {partsLabel, description, neededSpace, stackSize}) Tell(control, "");
    const Service<IGuildManager> guild;
    Tell(count, Times(guild ? guild->GetCardAmount(card->Id) : 0, 1));
}

// --- What keeps the player from buying it

void CardViewModel::FindLock() {
    constexpr const char* MostLevelsAhead = "unlock_shop_card_max_level_difference";
    // For a card from level 12 and a player at level 10 this is 2: locked, unless it was unlocked
    // by hand. If the constant is 3, it may be unlocked early; if it is 1, it may not.
    const int levelsAhead = card->Price.MinLevel - Service<IUserLevelProvider>()->Level().Level;
    locked = !IsSold() || (levelsAhead > 0 && !card->ManuallyUnlocked);
    mayUnlock = locked && (card->InShop || (IsSold() && IsOfGuild())) && Const::Has(MostLevelsAhead) &&
                static_cast<float>(levelsAhead) <= Const::GetNumber(MostLevelsAhead);
    if (!IsOfGuild()) return;
    const Service<IGuildManager> guild;
    // Replaces the result from the player's level. Without GuildLocked the card is open; with it,
    // a missing guild manager keeps it locked.
    locked = GuildLocked && (!guild || card->Price.MinLevel > guild->GetLevel());
}

void CardViewModel::ShowLock() {
    // A layout without a lock keeps the rarity background even for a locked card.
    const bool looksLocked = lock && LooksLocked();
    background->SetSpriteName(card->IsEmpty ? "placeholder_card"
                              : looksLocked ? "card_small_i"
                                            : "card_" + RarityOf(*card));
    if (!lock) return;
    if (!looksLocked || card->IsEmpty) return lock->Hide();
    IsSold() || IsOfGuild() ? lock->Show(card->Price.MinLevel, mayUnlock) : lock->ShowWithoutLevel();
}

}  // namespace Verantis::Pavilo
