#pragma once

#include <memory>
#include <vector>

#include "cards/Card.h"
#include "park/model/GameEntity.h"
#include "park/view/menu/ContextMenu.h"
#include "ui/parts/ListProvider.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

class CardImage;
class EnclosureObjectDataProvider;

// An object that runs empty: it is filled up for money, or with a card of fodder.
class ChargeModule : public Object, public IGameEntityModule, public IContextMenuButtonProvider {
public:
    explicit ChargeModule(EnclosureObjectDataProvider& object) : object(&object) {}

    int Charges() const;
    int MostCharges() const;
    bool IsChargeable() const;
    CardPointer Card() const;
    void RechargeByCard(const CardPointer& card);  // Or says that it is full.

    std::vector<ContextMenuButtonConfig> GetButtonConfig() override;

private:
    EnclosureObjectDataProvider* const object;  // A module of the same entity.
};

// Which of the enclosure's objects is to get the fodder?
void AskWhatToCharge(const std::vector<ChargeModule*>& objects, const CardPointer& fodder);

struct ChargeEnclosureNotificationData : INotificationData {
    CardPointer ChargeCard;
    std::vector<Ref<ChargeModule>> Rechargeables;
};

class ChargeOptionViewModel : public ViewModelBehavior {
public:
    void SetData(const Ref<ChargeModule>& value);
    bool Select();  // False: it is full.
    ChargeModule* Selected() const;
    void Bind(Bindings& bind) override;

private:
    Ref<ChargeModule> module;
    Ref<Label> nameLabel;
    Ref<CardImage> image;
    Ref<Toggle> radioButton;
    Ref<SceneObject> inactiveOverlay;
    Ref<ProgressBar> chargesLeft;
};

class ChargeEnclosureNotification : public AbstractNotification<ChargeEnclosureNotificationData> {
public:
    ChargeModule* SelectedModule() const;  // Null: none.
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(ChargeEnclosureNotificationData& data) override;

private:
    Ref<Label> content;
    ListProvider<ChargeOptionViewModel, Ref<ChargeModule>> options;
};

}  // namespace Verantis::Pavilo
