/*
 * Finds the sprite names for a small task's image and ties the task's members to their JSON names.
 * Images in a fixed table have a small and a big sprite of their own; for others the names are
 * formed from the image itself.
 */
#include "tasks/mini/MiniTaskRecords.h"

#include <algorithm>
#include <array>

#include "engine/data/JsonRecord.h"

namespace Verantis::Pavilo {

namespace {

struct Pictures {
    const char* Image;
    const char* Small;
    const char* Big;
};
constexpr std::array Known{Pictures{"care", "säubern_n", "care"},
                           Pictures{"entertain", "spielen_n", "entertain"},
                           Pictures{"teddy", "icon_souvenir_n", "souvenier"},
                           Pictures{"collectMoney", "collect", "collectMoney"},
                           Pictures{"feed", "füttern_n", "feed"},
                           Pictures{"food", "icon_shop_n", "food"},
                           Pictures{"animal", "icon_animals", "species"},
                           Pictures{"facebook", "icon_fotoapperat", "facebook"},
                           Pictures{"friends", "icon_friends_n", "icon_hands"}};

const Pictures* Find(const std::string& image) {
    const auto* found = std::ranges::find(Known, image, &Pictures::Image);
    // The result points into the constant table, so callers needn't free it; null means that the
    // image isn't listed.
    return found == Known.end() ? nullptr : found;
}

}  // namespace

std::string VOMiniTask::GetSmallSpriteName() const {
    const Pictures* pictures = Find(Image);
    // "food" is listed and gives "icon_shop_n"; an unlisted "tree" gives "icon_tree_n".
    return pictures ? pictures->Small : "icon_" + Image + "_n";
}
std::string VOMiniTask::GetBigSpriteName() const {
    const Pictures* pictures = Find(Image);
    // "animal" gives "species", while an unlisted "tree" stays "tree".
    return pictures ? pictures->Big : Image;
}

void VOMiniTask::Fields(JsonFields& json) {
    json("id", Id)("task", Task)("category", Category)("name", Name)("image", Image);
    json("condition", Condition)("reward", Reward)("xp", Xp)("importance", Importance);
}

}  // namespace Verantis::Pavilo
