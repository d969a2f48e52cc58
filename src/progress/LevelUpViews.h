#pragma once

#include "cards/CardViewModel.h"
#include "progress/LevelUpNotifications.h"
#include "ui/parts/ListProvider.h"
#include "ui/parts/SwipeList.h"

namespace Verantis::Pavilo {

class CardImage;

// A card that a level has unlocked.
class LevelUpCardViewModel : public CardViewModel {};

// One reward, whatever it is.
class RewardViewModel : public ViewModelBehavior {
public:
    void SetData(const VOReward& reward);
    void ShowCaption(const std::string& text);
    void Bind(Bindings& bind) override;

private:
    void ShowCard(const CardPointer& card, int amount);
    void ShowValue(const VOReward& reward);
    Ref<Image> background, icon;
    Ref<CardImage> picture;
    Ref<Label> value;
};

// What a level brings: its cards, and its rewards. They can fly in one after the other.
class LevelUpContents : public ViewModelBehavior {
public:
    void Show(const std::vector<CardPointer>& newCards, const std::vector<VOReward>& rewards, const char* rewardsText,
              bool animated);
    void Bind(Bindings& bind) override;

private:
    void ShowCards(const std::vector<CardPointer>& newCards);
    void ShowInShop(SceneObject& control);
    void FlyIn();
    float spawnDelay = 0.8F;   // Seconds from one to the next.
    double haveArrivedAt = 0;  // On the real-time clock. Until then a tap was meant for something else.
    SwipeListContentProvider<LevelUpCardViewModel, CardPointer> cards;
    ListProvider<RewardViewModel, VOReward> rewardGroup;
    Ref<Widget> cardList;
    Ref<Label> rewardsLabel;
};

class LevelUpNotification : public BackendNotification<LevelUpNotificationData> {
public:
    void Bind(Bindings& bind) override;
    void Close() override;
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(LevelUpNotificationData& data) override;
    void SetFetched() override;

private:
    Ref<Label> nextLevel, content;
    Ref<LevelUpContents> contents;
};

class LevelUpPreviewNotification : public AbstractNotification<LevelUpPreviewNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(LevelUpPreviewNotificationData& data) override;

private:
    Ref<Label> nextLevel, content;
    Ref<LevelUpContents> contents;
};

}  // namespace Verantis::Pavilo
