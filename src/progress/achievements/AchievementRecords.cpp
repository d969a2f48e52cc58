/*
 * Builds an achievement's texts and sprite name from its fields: Name "feeder" with Quality 3
 * gives the key achievement_feeder_name and the sprite trophy_quality_3.
 */
#include "progress/achievements/AchievementRecords.h"

#include "core/ILocalization.h"

namespace Verantis::Pavilo {

std::string VOAchievement::Title() const {
    const std::string quality = Loca::Get("achievement_quality_" + std::to_string(Quality));
    return Loca::Get("achievement_" + Name + "_name", {{"quality", quality}});
}
std::string VOAchievement::Description() const { return Loca::Get(TaskName, {{"amount", TaskUtils::TargetOf(Task)}}); }
std::string VOAchievement::Trophy() const { return "trophy_quality_" + std::to_string(Quality); }

}  // namespace Verantis::Pavilo
