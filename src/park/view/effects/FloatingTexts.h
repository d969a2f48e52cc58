#pragma once

#include <memory>
#include <optional>
#include <string>

#include "core/MessageBus.h"
#include "engine/base/Math.h"
#include "park/model/Cell.h"

namespace Verantis::Core {

// What a floating text shows: it is asked again in every frame.
class IScrollingMessageStateProvider : public Object {
public:
    virtual std::string Text() = 0;  // Or the key of a text.
    virtual Pavilo::Cell Cell() const = 0;
    virtual std::string Icon() const { return ""; }
    virtual std::optional<int> FontSize() const { return {}; }

    Event<> Kill;  // Removes the text at once.
};

// Lets a short text hang over a cell of the park: why something can't be built there, what was earned, a countdown.
//
//     bus->Publish(ShowScrollingMessageMessage(this, "building_is_ready", Color{1, 1, 1, 1}, cell));
//
// Texts over one cell come one after the other.
class ShowScrollingMessageMessage : public MessageBase {
public:
    static constexpr float StandardScrollDistance = 160;
    static constexpr float StandardFadingTime = 3;
    static constexpr Vector2 StandardFixOffset{0, -60};

    // Rises and fades.
    ShowScrollingMessageMessage(Object* sender, const std::string& text, Color color, Pavilo::Cell cell,
                                Vector2 fixOffset = {});
    // The same in full. Without time it stays where it is until its state ends it.
    ShowScrollingMessageMessage(Object* sender, std::shared_ptr<IScrollingMessageStateProvider> state, Color startColor,
                                Color endColor, float scrollDistance, float time, Vector2 fixOffset);

    bool IsPersistent() const { return Time <= 0; }

    std::shared_ptr<IScrollingMessageStateProvider> State;
    Color StartColor, EndColor;
    float ScrollDistance;  // In interface units, before the magnification of the park; so is the offset.
    float Time;            // Seconds.
    Vector2 FixOffset;     // From the cell. Zero stands for the standard one.
};

// Counts down over a cell, and ends itself.
class TimerProvider : public IScrollingMessageStateProvider {
public:
    TimerProvider(float seconds, Pavilo::Cell cell, std::string icon, int fontSize);
    std::string Text() override;
    Pavilo::Cell Cell() const override { return cell; }
    std::string Icon() const override { return Remaining() < 0 ? "" : icon; }
    std::optional<int> FontSize() const override { return fontSize; }
    void Delete() { end = 0; }  // Before its time.

private:
    double Remaining() const;

    Pavilo::Cell cell;
    std::string icon;
    int fontSize;
    double end;  // On the real-time clock.
};

}  // namespace Verantis::Core
