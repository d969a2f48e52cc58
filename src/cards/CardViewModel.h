#pragma once

#include <string>

#include "cards/Card.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

class AnimalInfoComponent;
class CardImage;
class LockComponent;

// A card in a list. Lists hand it another one when they scroll. Layouts take of its controls what they need; those that
// tell something may be a text alone or a text in a badge, and are hidden while there is nothing to tell.
class CardViewModel : public ViewModelBehavior {
public:
    const CardPointer& Card() const { return card; }
    void SetData(const CardPointer& value) { SetCard(value); }
    void SetCard(const CardPointer& value);  // Null: an empty place.
    virtual void Refresh();                  // After a change of what the player has, or of their level.
    void RefreshCount();

    // The player can't buy it: it is for higher levels, or for nobody.
    bool Locked() const { return locked; }
    bool MayUnlock() const { return mayUnlock; }  // But soon, and for coins already now.

    bool Selected() const { return selected; }
    void SetSelected(bool value);

    // In lists with several pages the object of a card on the open page is called "lion_active", beside it
    // "lion_inactive".
    void SetActiveInSwipeList(bool value);

    // The card is of the guild's store; GuildLocked: for guilds of its level only.
    bool IsGuildCard = false;
    bool GuildLocked = false;

    void Bind(Bindings& bind) override;

protected:
    static void Tell(const Ref<Widget>& control, const std::string& text);
    virtual void OnCardReplaced() {}                     // By another, before that is shown.
    virtual bool LooksLocked() const { return locked; }  // A tile without a lock never does.
    virtual int ShownCount() const { return card->Count(); }
    virtual VOPrice ShownPrice() const { return card->Price; }
    virtual bool ShowsPrice() const { return IsSold() || card->Type == CardType::Guild; }
    bool IsSold() const { return card->InShop || card->InGiftshop; }

private:
    bool IsOfGuild() const { return IsGuildCard || card->Type == CardType::Guild; }
    void FindLock();
    void ShowLock();
    void ShowGuildCard();
    void ShowDescription();

    CardPointer card;
    bool locked = false;
    bool mayUnlock = false;
    bool selected = false;

    Ref<Image> background;
    Ref<CardImage> picture;
    Ref<Widget> title, count, rarityName, description, aboutAnimal, neededSpace, stackSize, partsLabel;
    Ref<CurrencyLabel> price;
    Ref<LockComponent> lock;
    Ref<AnimalInfoComponent> animalInfo;
    Ref<SceneObject> stateOccupied, stateEmpty, selectedSprite;
    Ref<SceneObject> fence;  // On what serves animals: a tree for them looks like any other.
};

}  // namespace Verantis::Pavilo
