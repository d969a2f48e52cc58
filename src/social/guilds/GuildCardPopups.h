#pragma once

#include "cards/CardViewModel.h"
#include "social/guilds/GuildPopups.h"
#include "ui/popups/AbstractNotification.h"

// What happens to animal cards in a guild: bus->Publish(GuildCardPopup<DonateAnimalsPopup>(this, card));
namespace Verantis::Pavilo {

class GuildCardList;

struct GuildCardNotificationData : INotificationData {
    CardPointer Card;  // Null: none in particular.
};

template <class View>
ShowPopupMessage GuildCardPopup(Object* sender, const CardPointer& card) {
    auto data = std::make_shared<GuildCardNotificationData>();
    data->Card = card;
    return GuildPopup<View>(sender, std::move(data));
}

// The player gives animals to the guild, as often as they like.
class DonateAnimalsPopup : public AbstractNotification<GuildCardNotificationData> {
public:
    // At this card; or the word that the player has no animals to give.
    static ShowPopupMessage For(Object* sender, const CardPointer& card);
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void ProcessData(GuildCardNotificationData& data) override;

private:
    void OnGuildChanged();
    void ShowAnimals();
    void ShowSelected();
    void ShowPoints();
    void OnDonate();
    void TellGuildIsFull();

    int shown = 0;  // The card that the amount is about.
    Ref<GuildCardList> cards;
    Ref<AmountPicker> amount;
    Ref<Label> name, points, personalAmount, guildAmount, guildRoom;
    Ref<Button> donateButton;
};

// How many animals of the guild go somewhere else. Subclasses say where.
class GuildAnimalsPopup : public AbstractNotification<GuildCardNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void ProcessData(GuildCardNotificationData& data) override;

    virtual std::string Question(const std::string& animal) const = 0;
    virtual int AmountAtFirst(int most) const = 0;
    virtual void Send(const VOCard& card, int amount) = 0;
    virtual void OnAmountChanged() {}

    CardPointer Card;
    Ref<AmountPicker> Amount;
    Ref<Button> OkayButton;

private:
    void OnGuildChanged();
    void ShowAmount();
    void OnOkay();

    Ref<CardViewModel> tile;
    Ref<Label> question;
};

class RemoveGuildInventoryNotification : public GuildAnimalsPopup {
public:
    void Bind(Bindings& bind) override;

protected:
    std::string Question(const std::string& animal) const override;
    int AmountAtFirst(int /*most*/) const override { return 1; }
    void Send(const VOCard& card, int amount) override;
    void OnAmountChanged() override;

private:
    Ref<Label> points;
};

class DonateCardToContestPopup : public GuildAnimalsPopup {
protected:
    std::string Question(const std::string& animal) const override;
    int AmountAtFirst(int most) const override { return most; }
    void Send(const VOCard& card, int amount) override;
};

}  // namespace Verantis::Pavilo
