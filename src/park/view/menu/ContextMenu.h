#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/MessageBus.h"
#include "park/definitions/ObjectKinds.h"
#include "park/model/Cell.h"
#include "park/model/GameEntity.h"
#include "park/model/Mood.h"

// What the menu around a tapped object shows comes from the object's modules. Those that want to appear in it implement
// one of these interfaces; the menu itself knows no kinds of objects.
namespace Verantis::Pavilo {

class ContextMenuButton;
using ContextMenuButtonClicked = std::function<void(ContextMenuButton&)>;

struct ContextMenuButtonConfig {
    std::string Icon;  // A sprite: see ContextMenuIcons.
    ContextMenuButtonClicked ClickDelegate = {};
    bool Enabled = true;
    std::string ToolTip = {};  // As the player reads it.
    bool CloseOnClick = true;  // Otherwise the menu shows the object's new state.
    float Progress = -1;       // Of a ring around the button, from 0 to 1; -1: none.
    ContextMenuButtonClicked ClickWhileDisabledDelegate = {};
    bool Hidden = false;
};

// How an object wants one of the buttons that all have.
struct ContextMenuBaseButtonConfig {
    enum class BaseButtonType { Remove = 0, Move = 1, Flip = 2 };
    BaseButtonType Type;
    std::string ToolTip = {};  // The key of a text.
    bool Enabled = true;
    ContextMenuButtonClicked ClickWhileDisabledDelegate = {};
    bool ShowConfirm = false;  // Asks first, with this text.
    std::string ConfirmText = {};
    bool Hide = false;
};

// Back into the collection, move and flip, with the texts of that kind: "deco", "building" …
std::vector<ContextMenuBaseButtonConfig> BaseButtonsOf(const std::string& kind);
// Because of what is bred there, as the text with this key says. Empty: nothing is in the way.
void ForbidRemoval(std::vector<ContextMenuBaseButtonConfig>& buttons, const std::string& why);
// Of what lives in a tank: there is no place in the park to move it to.
std::vector<ContextMenuBaseButtonConfig> OnlyRemoval(std::vector<ContextMenuBaseButtonConfig> buttons);

// With what it earns in a minute; nothing for 0.
std::string NameWithIncome(const std::string& name, float coins);

class IContextMenuButtonProvider {
public:
    virtual ~IContextMenuButtonProvider() = default;
    virtual std::vector<ContextMenuButtonConfig> GetButtonConfig() = 0;
    // The menu asks the first provider of an object only.
    virtual std::vector<ContextMenuBaseButtonConfig> GetBaseButtonConfigs() { return {}; }
};
class IContextMenuNameProvider {
public:
    virtual ~IContextMenuNameProvider() = default;
    virtual std::string GetName() const = 0;
};
// For objects without a card.
class IContextMenuImageProvider {
public:
    virtual ~IContextMenuImageProvider() = default;
    virtual std::string ImageName() const = 0;
    virtual float MaxScale() const = 0;
};
class IContextMenuSmileyProvider {
public:
    virtual ~IContextMenuSmileyProvider() = default;
    virtual Happiness GetHappiness() const = 0;
};
// A button beside the others, as for breeding.
class IContextMenuSpecialButtonProvider {
public:
    virtual ~IContextMenuSpecialButtonProvider() = default;
    virtual ContextMenuButtonConfig GetSpecialButton() = 0;
};
class IContextMenuGenderProvider {
public:
    virtual ~IContextMenuGenderProvider() = default;
    virtual AnimalGender GetGender() const = 0;
    virtual bool IsBaby() const = 0;
};

// Told when the menu of the object opens and closes.
class IContextMenuListener {
public:
    virtual ~IContextMenuListener() = default;
    virtual void OnContextMenu(bool isOpen) = 0;
};

// Opens the menu of an object that the player has tapped at that cell, or closes it.
struct ShowContextMenuMessage : MessageBase {
    GameEntityPointer Entity;
    Cell TappedCell;
    std::string Sought = {};  // The icon of the button that the player needs now: it says so.
};
struct HideContextMenuMessage : MessageBase {};

namespace ContextMenuIcons {
inline constexpr const char* Move = "verschieben_n";
inline constexpr const char* Remove = "zurückinskartenlager_n";
inline constexpr const char* Flip = "spiegel_n";
inline constexpr const char* Care = "säubern_n";
inline constexpr const char* Feed = "füttern_n";
inline constexpr const char* Entertain = "spielen_n";
inline constexpr const char* Charge = "b_recharge_n";
inline constexpr const char* Administration = "b_worker_n";
inline constexpr const char* Breeding = "züchten_n";
inline constexpr const char* Money = "collect";
inline constexpr const char* Trash = "icon_emptyCan_n";
inline constexpr const char* InsertObject = "b_objects_n";
inline constexpr const char* Expand = "b_enclosures_upgrade_n";
inline constexpr const char* InsertAnimal = "b_insert_animal_n";
inline constexpr const char* Accelerate = "beschleunigen_n";
inline constexpr const char* Finish = "fertigstellen_n";
inline constexpr const char* Trade = "swap_icon_small_blue";
inline constexpr const char* Star = "PinStar";
inline constexpr const char* Museum = "museum";
inline constexpr const char* Aquarium = "icon_aquarium";
inline constexpr const char* Terrarium = "icon_terrarium_kontextmenu";
inline constexpr const char* Aviary = "icon_terrarium_kontextmenu";
}  // namespace ContextMenuIcons

}  // namespace Verantis::Pavilo
