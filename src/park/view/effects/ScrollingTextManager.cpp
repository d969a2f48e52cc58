#include "park/view/effects/ScrollingTextManager.h"

#include <array>
#include <cmath>
#include <numbers>

#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "core/ParkSwitchedMessage.h"
#include "engine/base/Clock.h"
#include "engine/scene/Scene.h"
#include "engine/widgets/Interface.h"
#include "park/model/Mood.h"
#include "park/placement/PlacementLayer.h"
#include "park/view/InputManager.h"
#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Core {

namespace {

double Now(const Component& component) { return component.InScene().GetTasks().GetClock().GameTime(); }

float EaseOut(float share) { return std::sin(share * std::numbers::pi_v<float> / 2); }

}  // namespace

static const Views<ScrollingTextManager, ScrollingTextBehavior> knownScrollingTextManager;

class IconProvider : public IScrollingMessageStateProvider {
public:
    IconProvider(Pavilo::Cell cell, std::string icon) : cell(cell), icon(std::move(icon)) {}
    std::string Text() override { return ""; }
    Pavilo::Cell Cell() const override { return cell; }
    std::string Icon() const override { return icon; }

private:
    const Pavilo::Cell cell;
    const std::string icon;
};

// --- A text

void ScrollingTextBehavior::Bind(Bindings& bind) { bind("Icon", icon)("Text", label); }

void ScrollingTextBehavior::Show(const ShowScrollingMessageMessage& message) {
    data.emplace(message);
    startTime = Now(*this);
    if (!IsPersistent()) label->SetInk(data->StartColor);
    if (const std::optional<int> size = data->State->FontSize()) {
        TextStyle style = label->Style();
        style.Size = static_cast<float>(*size);
        label->SetStyle(style);
    }
    icon->SetSpriteName(data->State->Icon());
    icon->SetShown(!data->State->Icon().empty());
    data->State->Kill.Connect(this, [this] { Host().Destroy(); });
}

void ScrollingTextBehavior::OnLateFrame() {
    if (!data) return;
    const std::string text = data->State->Text();
    if (Host().Destroyed()) return;  // Its time was over.
    label->SetText(Loca::Has(text) ? Loca::Get(text) : text);
    if (!IsPersistent()) Fade(static_cast<float>(Now(*this) - startTime) / data->Time);
    MoveToGameObject::OnLateFrame();
    if (!Host().Destroyed() && !IsHidden()) IsPersistent() ? StayAtSite() : KeepReadable();
}

// Along one axis: what is said near the screen's edge stands clear of the buttons there, if it isn't too wide.
float ScrollingTextBehavior::BesideMenus(float place) const {
    constexpr float WidthOfMenu = 300;
    const Rectangle text = Need(Host().Get<Widget>()).LocalArea();
    const Rectangle screen = Need(Host().Parent()->Get<Widget>()).LocalArea();
    const float margin = std::clamp((screen.width - text.width * Scale()) / 2, 0.0F, WidthOfMenu);
    return std::max(std::min(place, screen.Right() - margin - text.Right() * Scale()),
                    screen.x + margin - text.x * Scale());
}

// A countdown may go aside as long as half of it lies over what it belongs to. Farther away it would seem to belong to
// something else, so it isn't shown.
void ScrollingTextBehavior::StayAtSite() {
    constexpr float HalfOfSite = 110;
    const Vector3 place = Host().LocalPosition();
    const float aside = BesideMenus(place.x);
    Need(Host().Get<Widget>()).SetAlpha(std::abs(aside - place.x) <= HalfOfSite * Scale() ? 1 : 0);
    Host().SetLocalPosition({aside, place.y, 0});
}

float ScrollingTextBehavior::LowerEdgeOfBanner(float place) const {
    const PopupManager* popups = PopupManager::Instance();
    const Widget* banner = popups ? popups->ShownBanner() : nullptr;
    if (!banner || !IsBeside(*banner, place)) return HUGE_VALF;
    return Host().Parent()->WorldToLocal(banner->WorldBounds().Low()).y;
}

// Along the other axis they may meet.
bool ScrollingTextBehavior::IsBeside(const Widget& other, float place) const {
    const Rectangle text = Need(Host().Get<Widget>()).LocalArea();
    const float low = Host().Parent()->WorldToLocal(other.WorldBounds().Low()).x;
    const float high = Host().Parent()->WorldToLocal(other.WorldBounds().High()).x;
    return place + text.Right() * Scale() >= low && place + text.x * Scale() <= high;
}

// What is said about a cell begins to rise above the cards, and has room to rise below the bar: the next words may
// follow.
void ScrollingTextBehavior::KeepReadable() {
    constexpr float HeightOfCards = 270;  // Of the one in use.
    constexpr float HeightOfBar = 125;
    const Rectangle text = Need(Host().Get<Widget>()).LocalArea();
    const Rectangle screen = Need(Host().Parent()->Get<Widget>()).LocalArea();
    Vector3 place = Host().LocalPosition();
    place.x = BesideMenus(place.x);
    const float upperEdge = std::min(screen.Top() - HeightOfBar, LowerEdgeOfBanner(place.x));
    const float highest = upperEdge - text.Top() * Scale();
    place.y = std::min(place.y, highest - (data->ScrollDistance - risen) * Scale());
    const float lowest = screen.y + HeightOfCards - text.y * Scale();
    place.y = std::max(place.y, lowest + risen * Scale());
    place.y = BesideButtons(place, lowest, highest);
    Host().SetLocalPosition(place);
}

// It doesn't rise across those of what the player places, and begins above them where it has no room below.
float ScrollingTextBehavior::BesideButtons(Vector3 place, float lowest, float highest) const {
    const Widget* buttons = Need(Host().GetInParents<ScrollingTextManager>()).PlacementButtons();
    if (!buttons || !IsBeside(*buttons, place.x)) return place.y;
    const Rectangle text = Need(Host().Get<Widget>()).LocalArea();
    const Vector3 low = Host().Parent()->WorldToLocal(buttons->WorldBounds().Low());
    const Vector3 high = Host().Parent()->WorldToLocal(buttons->WorldBounds().High());
    const float way = data->ScrollDistance * Scale();
    const float below = low.y - text.Top() * Scale() - way;
    const float above = high.y - text.y * Scale();
    const float start = place.y - risen * Scale();
    const bool beginsBelow = above + way > highest || (start < (below + above) / 2 && below >= lowest);
    return risen * Scale() + (beginsBelow ? std::min(start, below) : std::max(start, above));
}

// It rises fast at first, and keeps its colour for half of its time.
void ScrollingTextBehavior::Fade(float share) {
    if (share > 1) return Host().Destroy();
    const Color color = Lerp(data->StartColor, data->EndColor, EaseOut(std::max(0.0F, 2 * share - 1)));
    label->SetInk({color.red, color.green, color.blue, 1});
    Host().Get<Widget>()->SetAlpha(color.alpha);
    risen = EaseOut(share) * data->ScrollDistance;
}

// --- All of them

void ScrollingTextManager::Bind(Bindings& bind) {
    bind("TextPrefab", textPrefab)("Countdowns", countdowns, countdownPrefab);
}

void ScrollingTextManager::Init() {
    placementButtons = InScene().FindComponent<Pavilo::PlacementButtonProvider>();
    Listen<ShowScrollingMessageMessage>(&ScrollingTextManager::Enqueue);
    Listen<Pavilo::MoodChanged>(&ScrollingTextManager::ShowMood);
    Listen<ParkSwitchedMessage>([this](const ParkSwitchedMessage& message) { ParkSwitched(message.IsOwn); });
    Listen<DeInitializeApplicationMessage>(&ScrollingTextManager::RemoveAll);
    const Service<Pavilo::InputManager> input;
    if (!input) return;  // A screen without a park.
    const auto makeRoom = [this, input] { countdowns->SetAlpha(input->HandsAreFull() ? 0 : 1); };
    Listen(input->OnHandsChanged, makeRoom);  // For the buttons of what the player places.
}

const Widget* ScrollingTextManager::PlacementButtons() const {
    return placementButtons ? placementButtons->ShownButtons() : nullptr;
}

// An arrow with the face of the new mood; only a change by one step has a picture.
void ScrollingTextManager::ShowMood(const Pavilo::MoodChanged& change) {
    static constexpr std::array Better{"up_mood03", "up_mood02", "up_mood01"};
    static constexpr std::array Worse{"down_mood04", "down_mood03", "down_mood02"};
    const int from = static_cast<int>(change.OldMood), to = static_cast<int>(change.NewMood);
    const Service<Pavilo::InputManager> input;
    const Navigator* windows = Navigator::Instance();
    const bool isBusy = (input && !input->IsDefaultInputMode()) || (windows && windows->IsOverlayShown());
    const bool isTold =
        std::ranges::any_of(queues, [&change](const Queue& each) {  // All fish of a house have its cell.
            return !each.isWords && each.cell == change.Location && !each.waiting.empty();
        });
    if (!inOwnPark || isBusy || isTold || std::abs(to - from) != 1) return;
    const char* picture = to > from ? Better.at(static_cast<size_t>(from)) : Worse.at(static_cast<size_t>(to));
    constexpr Color White{1, 1, 1, 1};
    constexpr Color Gone{1, 1, 1, 0};
    Enqueue(ShowScrollingMessageMessage(this, std::make_shared<IconProvider>(change.Location, picture), White, Gone, 80,
                                        2, {0, 60}));
}

// Words are wide: also those over a neighbouring cell would lie over each other.
void ScrollingTextManager::Enqueue(const ShowScrollingMessageMessage& message) {
    constexpr double WidthOfWords = 12;
    const Pavilo::Cell cell = message.State->Cell();
    const bool isWords = !message.IsPersistent() && message.State->Icon().empty();
    auto queue = std::ranges::find_if(queues, [&](const Queue& each) {
        return each.isWords == isWords && cell.Distance(each.cell) <= (isWords ? WidthOfWords : 0);
    });
    if (queue == queues.end()) queue = queues.insert(queue, {cell, isWords});
    queue->waiting.push_back(message);
    // It may be over before its turn comes.
    message.State->Kill.Connect(this, [this, state = message.State.get()] {
        for (Queue& each : queues) {
            std::erase_if(each.waiting, [state](const auto& waiting) { return waiting.State.get() == state; });
        }
    });
}

void ScrollingTextManager::OnFrame(float) {
    const double now = Now(*this);
    std::erase_if(queues, [now](const Queue& queue) { return queue.waiting.empty() && now >= queue.next; });
    for (Queue& queue : queues) {
        if (queue.waiting.empty() || now < queue.next) continue;
        const ShowScrollingMessageMessage& message = queue.waiting.front();
        auto& text = message.IsPersistent() ? countdownPrefab.Instantiate<ScrollingTextBehavior>(*countdowns)
                                            : textPrefab.Instantiate<ScrollingTextBehavior>(*this);
        text.Show(message);
        queue.waiting.pop_front();
        queue.next = now + PauseTime;
    }
}

// Countdowns belong to the player's own park. What fades tells about what the player does, in any park.
void ScrollingTextManager::ParkSwitched(bool isOwn) {
    inOwnPark = isOwn;
    countdowns->Host().SetActive(isOwn);
}

// The next player's park has other things to count down.
void ScrollingTextManager::RemoveAll() {
    queues.clear();
    for (const auto* text : Host().GetAllBelow<ScrollingTextBehavior>(true)) text->Host().Destroy();
}

}  // namespace Verantis::Core
