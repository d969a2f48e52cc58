/*
 * Builds the messages that hang a text over a cell, and the countdown that can be such a text. A
 * plain text is wrapped into a state provider of its own, so that both constructors of the message
 * end in the same one. A countdown works out its text from the clock whenever it is asked.
 */
#include "park/view/effects/FloatingTexts.h"

#include "core/DateUtils.h"
#include "engine/app/Application.h"

namespace Verantis::Core {

namespace {

class ScrollingMessageStateProvider : public IScrollingMessageStateProvider {
public:
    ScrollingMessageStateProvider(std::string text, Pavilo::Cell cell) : text(std::move(text)), cell(cell) {}
    std::string Text() override { return text; }
    Pavilo::Cell Cell() const override { return cell; }
    std::optional<int> FontSize() const override { return 32; }

private:
    std::string text;
    Pavilo::Cell cell;
};

}  // namespace

// The end colour is the start colour with an alpha of 0, so the text fades without changing its
// hue.
ShowScrollingMessageMessage::ShowScrollingMessageMessage(Object* sender, const std::string& text, Color color,
                                                         Pavilo::Cell cell, Vector2 fixOffset)
    : ShowScrollingMessageMessage(sender, std::make_shared<ScrollingMessageStateProvider>(text, cell), color,
                                  {color.red, color.green, color.blue, 0}, StandardScrollDistance, StandardFadingTime,
                                  fixOffset) {}

ShowScrollingMessageMessage::ShowScrollingMessageMessage(Object* sender,
                                                         std::shared_ptr<IScrollingMessageStateProvider> state,
                                                         Color startColor, Color endColor, float scrollDistance,
                                                         float time, Vector2 fixOffset)
    : MessageBase(sender),
      State(std::move(state)),
      StartColor(startColor),
      EndColor(endColor),
      ScrollDistance(scrollDistance),
      Time(time),
      FixOffset(fixOffset == Vector2{} ? StandardFixOffset : fixOffset) {}

// The end is fixed on the real-time clock, so the countdown doesn't depend on how often its text
// is asked for.
TimerProvider::TimerProvider(float seconds, Pavilo::Cell cell, std::string icon, int fontSize)
    : cell(cell), icon(std::move(icon)), fontSize(fontSize), end(RealTime() + seconds) {}

double TimerProvider::Remaining() const { return end - RealTime(); }

std::string TimerProvider::Text() {
    // Once the time is up, the next call raises Kill, provided that somebody listens. Delete uses
    // the same way: an end of 0 makes the remaining time negative.
    if (Remaining() >= 0 || Kill.Empty()) return DateUtils::TimeSpanString(Remaining());
    Kill();
    return "";
}

}  // namespace Verantis::Core
