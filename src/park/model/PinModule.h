#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/MessageBus.h"
#include "engine/base/Math.h"
#include "park/model/Cell.h"
#include "park/model/EffectMessages.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// Whatever shows pins: the small signs above an object that ask the player to do something.
class IPinProvider {
public:
    virtual ~IPinProvider() = default;
    virtual void PinClicked(const std::string& type) = 0;
    virtual Vector2 GetOffset() const = 0;        // From above its picture, down and to the right; 25 are one unit.
    virtual float GetScale() const { return 1; }  // Larger where much waits.
    virtual std::optional<Cell> GetPinCell() const = 0;  // None: nowhere.
    virtual GameEntity* Entity() const = 0;
    virtual const std::vector<std::string>& VisiblePins() const = 0;  // The oldest first.
};

class PinMessage : public MessageBase {
public:
    PinMessage(Object* sender, std::string type, IPinProvider* provider)
        : MessageBase(sender), PinType(std::move(type)), PinProvider(provider) {}
    std::string PinType;  // "collect", "feed", "water" …
    Ref<IPinProvider> PinProvider;
};
class ShowPinMessage : public PinMessage {
public:
    using PinMessage::PinMessage;
};
class HidePinMessage : public PinMessage {
public:
    HidePinMessage(Object* sender, std::string type, IPinProvider* provider, EffectConfig effect)
        : PinMessage(sender, std::move(type), provider), Effect(effect) {}
    EffectConfig Effect;
};

// Implemented by modules that do what a pin asks for.
class IPinActionHandler {
public:
    virtual ~IPinActionHandler() = default;
    virtual void CommitPinAction(const std::string& type) = 0;
};

// The signs that pins are drawn on.
namespace PinBase {
inline constexpr const char* Standard = "standardpin";
inline constexpr const char* Variant1 = "variant1pin";
inline constexpr const char* Invisible = "invisible";
inline constexpr const char* NpcStar = "npcStar";
}  // namespace PinBase

// The pins of a park object.
class PinModule : public Object, public IGameEntityModule, public IPinProvider {
public:
    PinModule(IMessageBus* messageBus, Vector2 offset, const char* pinBaseType)
        : PinBaseType(pinBaseType), messageBus(messageBus), baseOffset(offset), offset(offset) {}

    const char* const PinBaseType;  // One of PinBase.
    float Scale = 1;

    void ShowPin(const std::string& type);
    void HidePin(const std::string& type, const EffectConfig& effect = {});
    void SetOffset(Vector2 further) { offset = baseOffset + further; }

    void PinClicked(const std::string& type) override;
    Vector2 GetOffset() const override { return offset; }
    float GetScale() const override { return Scale; }
    std::optional<Cell> GetPinCell() const override;
    GameEntity* Entity() const override { return Owner; }
    const std::vector<std::string>& VisiblePins() const override { return visiblePins; }
    void OnOwnerDisposed() override;

private:
    IMessageBus* messageBus;
    Vector2 baseOffset;
    Vector2 offset;
    std::vector<std::string> visiblePins;
};

}  // namespace Verantis::Pavilo
