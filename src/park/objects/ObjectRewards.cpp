#include "park/objects/ObjectRewards.h"

#include "core/ServiceLocator.h"
#include "park/view/EffectMessages.h"

namespace Verantis::Pavilo {

static EffectType EffectOf(const std::string& type) {
    return type == "xp"      ? EffectType::XpGainEffect
           : type == "money" ? EffectType::MoneyGainEffect
                             : EffectType::RewardText;
}

void ShowRewards(Object& sender, const Json& answer, Cell cell) {
    const Json rewards = answer["rewards"];
    for (size_t index = 0; index < rewards.Size(); ++index) {
        const Json value = rewards[index]["value"];
        const std::string type = rewards[index]["type"].Text();
        if (value.IsObject() || type == "seasonal") continue;  // Cards and the like: their features show them.
        ShowEffectMessage gain(&sender, EffectOf(type));
        gain.GameCell = cell;
        gain.Text = value.Text();
        if (gain.Effect != EffectType::RewardText) gain.Amount = static_cast<int>(value.Whole());
        Service<IMessageBus>()->Publish(gain);
    }
}

}  // namespace Verantis::Pavilo
