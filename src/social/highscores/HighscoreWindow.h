#pragma once

#include "social/highscores/HighscoreRecords.h"
#include "ui/parts/ListProvider.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

class HighscoreManager;

// All who have as many points.
class HighscoreEntry : public ViewModelBehavior {
public:
    void Setup(const VOHighscoreEntry& row);
    void Bind(Bindings& bind) override;

private:
    Ref<Image> background, rankIcon;
    Ref<Label> nameLabel, pointsLabel, rankLabel;
};

// Where the player stands among all others, and who is next.
class HighscoreWindow : public BaseWindow {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;

private:
    void UpdateView();
    void ShowOwnRow();

    Service<HighscoreManager> manager;
    ListProvider<HighscoreEntry, VOHighscoreEntry> rows;
    Ref<Label> titleLabel, rankIndicatorLabel;
    Ref<Image> rankIndicatorArrow;
    Ref<ScrollView> list;
    int shownPosition = 0;  // Of the player: the list moves only when it changes.
};

}  // namespace Verantis::Pavilo
