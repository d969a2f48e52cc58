#pragma once

#include <string>
#include <vector>

#include "cards/CardFilter.h"
#include "engine/widgets/View.h"

namespace Verantis::Pavilo {

// Buttons for kinds of cards, of which one is on: <CardFilterList><CardFilterToggle icon="…" cardTypes="…"/>…
class CardFilterList : public View {
public:
    bool ActivateFilterButton(const CardFilter& filter);  // False, and nothing changes, while it is hidden.
    std::string GetCurrentSprite() const;                 // The icon of the button that is on. Empty: none is.
    Toggle* Find(const CardFilter& filter) const;         // Null: no button stands for such cards.
    Toggle& Chosen() const;                               // The button that is on, or else the first one.
    // What a button in it stands for.
    static const CardFilter& FilterOf(const SceneObject& control);

private:
    std::vector<Toggle*> FilterOptions() const;
};

}  // namespace Verantis::Pavilo
