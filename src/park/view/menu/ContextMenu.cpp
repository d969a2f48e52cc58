/*
 * Builds the list of base buttons for an object's menu and adapts it, and composes the name shown
 * with an income. The order in BaseButtonsOf matters, since ForbidRemoval changes the first
 * button.
 */
#include "park/view/menu/ContextMenu.h"

#include "core/ILocalization.h"
#include "core/MathUtil.h"
#include "park/view/menu/ContextMenuBase.h"

namespace Verantis::Pavilo {

std::vector<ContextMenuBaseButtonConfig> BaseButtonsOf(const std::string& kind) {
    using enum ContextMenuBaseButtonConfig::BaseButtonType;
    // The kind "deco" leads to "tt_context_menu_deco_move" and the like.
    const std::string key = "tt_context_menu_" + kind;
    return {{.Type = Remove, .ToolTip = key + "_inventory"},
            {.Type = Move, .ToolTip = key + "_move"},
            {.Type = Flip, .ToolTip = key + "_flip"}};
}

void ForbidRemoval(std::vector<ContextMenuBaseButtonConfig>& buttons, const std::string& why) {
    if (why.empty()) return;
    // The list must not be empty, and Remove has to be its first entry.
    ContextMenuBaseButtonConfig& remove = buttons.front();
    remove.Enabled = false;
    remove.ToolTip = why;
    remove.ClickWhileDisabledDelegate = [](ContextMenuButton& button) { button.ExplainInPopup("breeding_fodder"); };
}

std::vector<ContextMenuBaseButtonConfig> OnlyRemoval(std::vector<ContextMenuBaseButtonConfig> buttons) {
    for (ContextMenuBaseButtonConfig& button : buttons) {
        // Hidden instead of erased, so the order stays as it was.
        button.Hide = button.Type != ContextMenuBaseButtonConfig::BaseButtonType::Remove;
    }
    return buttons;
}

std::string NameWithIncome(const std::string& name, float coins) {
    // The rounded amount decides: if it comes to 0, the name stands alone.
    const float shown = MathUtil::RoundToRead(coins);
    return shown > 0 ? name + "\n" + Loca::Get("label_income", {{"amount", shown}}) : name;
}

}  // namespace Verantis::Pavilo
