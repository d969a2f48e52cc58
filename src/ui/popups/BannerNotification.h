#pragma once

#include "engine/widgets/Widget.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Core {

// Praise that comes often: always at the upper edge, where it doesn't keep the player from going on.
class BannerNotification : public AbstractNotification<> {
public:
    static constexpr const char* Frame = "BannerFrame";
    static constexpr size_t LongestText = 130;     // That can be read in passing.
    static constexpr float TimeToOpen = 12;        // Seconds that one stands which leads to something.
    static constexpr float TimeToDecide = 3;       // And to reach its button.
    float Delay() const override { return 0.6F; }  // A new level that comes with it is shown first.
    bool CoversPark() const override { return false; }
    static float TimeToRead(const PopupData& banner);  // In seconds.
    const Widget& Board() const { return *board; }
    bool TakesTaps() const;
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void ProcessData(INotificationData& data) override;
    std::optional<Bounds> Place() const override { return board->WorldBounds(); }
    float SecondsToStand(const INotificationData& shown) const override;
    bool IsBeingRead() const override;

private:
    Ref<Image> icon;
    Ref<Label> content;
    Ref<SceneObject> values;
    Ref<Widget> board;
    Template valuePrefab;
    bool isUnexpected = false;  // The player is about to tap something else.
    double shownAt = 0;         // On the real-time clock.
};

// It goes by itself after some seconds: bus->Publish(PraiseBanner(this, {.Title = title, .Content = text}));
ShowPopupMessage PraiseBanner(Object* sender, PopupData praise);
void AddToPraise(PopupData& praise, const PopupData& more);  // One deed may also reach a goal, and win a trophy.
// Likewise, for what went as the player wished: at once, in windows, too.
ShowPopupMessage NoteBanner(Object* sender, PopupData note);
// Offers to look at what the note or praise tells of, while the player has their hands free.
ShowPopupMessage InvitingBanner(Object* sender, PopupData told, const std::function<void()>& open);
// Likewise, but who comes back hears first what has happened in their zoo.
ShowPopupMessage InvitingBannerAfterNews(Object* sender, PopupData told, const std::function<void()>& open);

// Says what a popup is about, for those who like to open it.
class TeaserBanner : public BannerNotification {};
NotificationConfig Tease(const INotificationData& popup, const std::function<void()>& open,
                         const std::function<void()>& ignore);

}  // namespace Verantis::Core
