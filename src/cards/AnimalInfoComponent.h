#pragma once

#include <vector>

#include "cards/Card.h"
#include "engine/widgets/View.h"

namespace Verantis::Pavilo {

// What one wants to know of an animal before one buys it: how rare it is, who likes it, how well it breeds, and where
// it lives. Each explains itself. Other cards hide it.
class AnimalInfoComponent : public View {
public:
    bool Show(const CardPointer& card);           // Of a part: the whole animal. False: it is none.
    void ShowChance(const std::string& percent);  // Of a certain pair. Otherwise it is that of the species.

    void Bind(Bindings& bind) override;

private:
    void ShowBreeding(const VOCard& card);
    void ShowHomes(int categories);

    Ref<Label> rarity;
    Ref<Label> breeding;
    Ref<Image> favored;
    std::vector<Ref<Image>> types;
};

}  // namespace Verantis::Pavilo
