#pragma once

#include <string>

#include "cards/ShopCard.h"
#include "ui/parts/ListProvider.h"
#include "ui/parts/SwipeList.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

class CardImage;

// A number, and what it counts.
struct Figure {
    std::string Icon;
    std::string Name;  // The key of its text.
    int64_t Amount = 0;
};

class FigureViewModel : public ViewModelBehavior {
public:
    void SetData(const Figure& figure);
    void Bind(Bindings& bind) override;

private:
    Ref<Image> icon;
    Ref<Label> name, amount;
};

// A species; pale when the park has none.
class StatisticsAnimalRenderer : public ViewModelBehavior {
public:
    void SetData(const ShopCard& species);
    void Bind(Bindings& bind) override;

private:
    Ref<CardImage> picture;
    Ref<Image> darkOverlay;
};

// How the park and the player are doing when the window is opened. In a game's first seconds the visitors come later.
class StatisticsWindow : public BaseWindow {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;

private:
    void ShowVisitors();
    void ShowAnimals();
    void ShowEnclosures();
    void ShowObjects();
    void ShowSpecies();
    void ShowPreviousSpecies() { species.PreviousPage(); }
    void ShowNextSpecies() { species.NextPage(); }
    using Figures = ListProvider<FigureViewModel, Figure>;
    Figures visitors, animals, enclosures, objects;
    SwipeListContentProvider<StatisticsAnimalRenderer, ShopCard> species;
    Ref<Label> zooSize, level, visitorsTitle, visitorsTotal, animalsTitle, enclosuresTitle, enclosureObjects;
    Ref<Label> speciesTitle;
    Ref<Button> previousSpecies, nextSpecies;
    bool knowsVisitors = false;
};

}  // namespace Verantis::Pavilo
