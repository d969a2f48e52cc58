#pragma once

#include "breeding/museum/MuseumSlots.h"
#include "store/IPaymentManager.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/SwipeList.h"

namespace Verantis::Pavilo {

class CardImage;
class IPaymentRequest;
struct AbstractSlotStartedMessage;

// --- The overview

struct MuseumHelpPage {
    std::string Name;  // Of its texts.
    std::string Picture;
};
class MuseumHelpPageViewModel : public ViewModelBehavior {
public:
    void SetData(const MuseumHelpPage& page);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> title, content;
    Ref<Image> sprite;
};

// How large the museum is, what the next level brings, and how everything works.
class MuseumOverviewViewModel : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void Refresh();
    SwipeListContentProvider<MuseumHelpPageViewModel, MuseumHelpPage> pages;
    Ref<Label> level, nextLevel;
    Ref<ProgressBarWithText> progress;
};

// --- Exhibits and staff

class EraSlotViewModel : public ViewModelBehavior {
public:
    void Show(const EraSlotModel& exhibit, bool laboratory, bool selected);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> title, parts;
    Ref<CardImage> picture;
    Ref<SceneObject> lock, selectedSprite;
    Ref<CurrencyLabel> price;
};

class MuseumSlotViewModel : public ViewModelBehavior {
public:
    void Show(const MuseumSlotModel& slot, bool selected);
    void Bind(Bindings& bind) override;

private:
    Ref<Image> portrait;
    Ref<CardImage> card;
    Ref<Label> stateText;
    Ref<SceneObject> lock, pause, selectedSprite;
    Ref<CurrencyLabel> price;
};

// What is chosen, and the one thing that can be done with it.
struct MuseumInfo {
    CardPointer Card;  // Or an icon.
    std::string Icon;
    std::string Title, Text, Time;
    std::string Action;  // The key of its text. Empty: nothing can be done.
    std::optional<VOPrice> Price;
    std::string Obstacle;  // Why it can't be done yet.
    std::function<std::shared_ptr<IPaymentRequest>()> Buy;
};

class MuseumInfoViewModel : public ViewModelBehavior {
public:
    void Show(const MuseumInfo& info);
    void Bind(Bindings& bind) override;

private:
    Ref<Image> icon;
    Ref<CardImage> card;
    Ref<Label> title, text, time, action, disabledAction;
    Ref<SceneObject> timeRow, confirmButton, confirmDisabledButton;
    Ref<CurrencyLabel> price;
};

// The hunt for fossils, or the laboratory: the exhibits of each era, and those who work for them.
class MuseumHallViewModel : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void OnTimerTick() override;

private:
    const std::vector<MuseumSlotModel>& StaffModels() const;
    void Refresh();
    void ShowExhibits();
    void ShowStaffModels();
    void ShowStaff();
    void SeeThemOff(const AbstractSlotStartedMessage& started);
    void ToggleEraTab(SceneObject& control, const std::string& era);
    void ShowWantedEra();
    void WelcomeEra();  // The player has just unlocked it.
    void ShowUnlockNotification(const std::string& era);
    void OnEraSlotClicked(SceneObject& control);
    void OnStaffClicked(SceneObject& control);
    void OnActionClicked();
    void OnDisabledButtonClick();

    MuseumInfo DescribeHunt(const EraSlotModel& exhibit) const;
    MuseumInfo DescribeGenes(const EraSlotModel& exhibit) const;
    MuseumInfo Describe(const MuseumSlotModel& slot) const;
    std::function<std::shared_ptr<IPaymentRequest>()> Start(const EraSlotModel& exhibit) const;

    bool laboratory = false;
    bool showsStaff = false;
    std::string selectedEra;
    std::string wantedEra;                       // That is still closed.
    int selectedExhibit = 0, selectedStaff = 0;  // By the ids of their prototypes.
    MuseumInfo info;
    SinglePurchase purchase;  // The next start would be of the same person.

    std::vector<Ref<Toggle>> eraTabs;
    Ref<Toggle> staffTab;
    ListProvider<EraSlotViewModel, EraSlotModel> exhibits;
    ListProvider<MuseumSlotViewModel, MuseumSlotModel> staff;
    Ref<SceneObject> exhibitPage, staffPage;
    Ref<MuseumInfoViewModel> infoView;
};

}  // namespace Verantis::Pavilo
