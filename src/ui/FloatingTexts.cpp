/*
 * Builds the messages for texts that scroll and fade over the park, and the countdown text of a
 * timer. The short message constructor wraps a fixed text and cell in a state provider and passes
 * it to the full one. A timer stores only its end and works out the rest from the current real
 * time whenever it is asked.
 */
#include "ui/FloatingTexts.h"

#include "core/DateUtils.h"
#include "engine/app/Application.h"

namespace Verantis::Core {

namespace {

double Now() { return Engine::Application::Current().Time.RealTime(); }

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

ShowScrollingMessageMessage::ShowScrollingMessageMessage(Engine::Object* sender, const std::string& text,
                                                         Engine::Color color, Pavilo::Cell cell,
                                                         Engine::Vector2 fixOffset)
    : ShowScrollingMessageMessage(sender, std::make_shared<ScrollingMessageStateProvider>(text, cell), color,
                                  {color.red, color.green, color.blue, 0}, StandardScrollDistance, StandardFadingTime,
                                  fixOffset) {}

ShowScrollingMessageMessage::ShowScrollingMessageMessage(Engine::Object* sender,
                                                         std::shared_ptr<IScrollingMessageStateProvider> state,
                                                         Engine::Color startColor, Engine::Color endColor,
                                                         float scrollDistance, float time, Engine::Vector2 fixOffset)
    : MessageBase(sender),
      State(std::move(state)),
      StartColor(startColor),
      EndColor(endColor),
      ScrollDistance(scrollDistance),
      Time(time),
      FixOffset(fixOffset == Engine::Vector2{} ? StandardFixOffset : fixOffset) {}

TimerProvider::TimerProvider(float seconds, Pavilo::Cell cell, std::string icon, int fontSize)
    : cell(cell), icon(std::move(icon)), fontSize(fontSize), end(Now() + seconds) {}

// Made at second 100 for 5 seconds, it gives 2 at second 103 and -1 at second 106.
double TimerProvider::Remaining() const { return end - Now(); }

std::string TimerProvider::Text() {
    // With no listener on Kill, the text goes on with a negative time span after the end. With
    // one, each call after the end raises Kill again and returns an empty text.
    if (Remaining() >= 0 || Kill.Empty()) return DateUtils::TimeSpanString(Remaining());
    Kill();
    return "";
}

}  // namespace Verantis::Core
