#pragma once

#include "cards/CardFilter.h"
#include "engine/widgets/View.h"

namespace Verantis::Pavilo {

// What a filter button of a card list stands for: types of cards, and categories of those that have any. Without
// categories all of a type pass.
//
//     <Toggle view="CardConfigurationComponent" cardTypes="animal, baby" animalCategories="Grass, Forrest" …/>
class CardConfigurationComponent : public View {
public:
    CardFilter Filter;

    void Bind(Bindings& bind) override;
    void OnCreated() override;

private:
    std::string toolTip;
    std::string cardTypes;
    std::string animalCategories;  // Also of enclosures and what belongs to them.
    std::string decorationCategories;
    std::string facilityCategories;
};

}  // namespace Verantis::Pavilo
