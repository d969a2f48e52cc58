/*
 * Turns the rewards in an answer into messages that float over a cell, and words the refusal of a
 * till that holds too little. Both end as messages on the bus; nothing here changes a balance. The
 * refusal is worded in one place, so that the tool tip and the popup say the same.
 */
#include "park/objects/ObjectRewards.h"

#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "park/model/EffectMessages.h"
#include "ui/parts/ToolTip.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/Popups.h"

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
        ShowEffectMessage gain(&sender, EffectOf(type), cell);
        gain.Text = value.Text();
        // Xp and money also carry a number: {"type": "xp", "value": 20} sets Amount to 20. Other
        // types are shown by their text alone.
        if (gain.Effect != EffectType::RewardText) gain.Amount = static_cast<int>(value.Whole());
        Service<IMessageBus>()->Publish(gain);
    }
}

std::string EmptyTillText(int amount, int enough) {
    return Loca::Get("tt_context_menu_park_collect_money_inactive", {{"amount", amount}, {"cap", enough}});
}

void ExplainEmptyTill(Object& sender, int amount, int enough) {
    const ToolTip::Parts text = ToolTip::PartsOf(EmptyTillText(amount, enough));
    Service<IMessageBus>()->Publish(ShowTextMessage(&sender, text.Body, text.Header, NotificationIcons::Money));
}

}  // namespace Verantis::Pavilo
