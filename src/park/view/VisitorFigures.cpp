#include "park/view/VisitorFigures.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "core/ServiceLocator.h"
#include "core/StringUtils.h"
#include "engine/data/Text.h"
#include "engine/layout/Views.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "park/life/VisitorBubble.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkSimulator.h"

namespace Verantis::Pavilo {

static const Views<VisitorCountLabel, VisitorHappinessSprite, VisitorFigures> knownVisitorFigures;

// Until the first simulation there are as many as the park began with.
static int CountVisitors() {
    const Service<ParkSimulator> simulator;
    const Service<IInstanceManager> parks;
    const int count = simulator ? simulator->GetCurrentParkState().CountVisitors() : 0;
    return count > 0 || !parks ? count : parks->Own().Park->TotalVisitors();
}

void VisitorCountLabel::OnFrame(float) {
    const int count = CountVisitors();
    if (std::exchange(shown, count) != count) Need(Host().Get<Label>()).SetText(StringUtils::FormatNumber(count));
}

void VisitorHappinessSprite::Bind(Bindings& bind) {
    bind.Setting("spriteNames", spriteNames).Setting("roundUpAt", roundUpAt);
}

void VisitorHappinessSprite::OnStarted() {
    const Service<ParkSimulator> simulator;
    if (!simulator) return;
    simulator->GetCurrentParkState().OnDataReceived.Connect(this, &VisitorHappinessSprite::Refresh);
    Refresh();
}

void VisitorHappinessSprite::Refresh() {
    const ParkState& state = Service<ParkSimulator>()->GetCurrentParkState();
    if (state.CountVisitors() == 0) return;  // Before the first simulation nobody knows how they feel.
    const std::vector<std::string> names = Split(spriteNames, ',');
    const float place = static_cast<float>(names.size()) * state.CalcHappinessLevel();
    const float whole = std::floor(place);
    const auto index = static_cast<size_t>(whole) + (place - whole > roundUpAt ? 1 : 0);
    Need(Host().Get<Image>()).SetSpriteName(names[std::min(index, names.size() - 1)]);
}

void VisitorFigures::Bind(Bindings& bind) { bind("TellWish", &VisitorFigures::TellWish); }

// Whether the animals are well, the signs above them tell already: what one can build comes first.
static JobType GreatestNeed(const ParkState& state) {
    using enum JobType;
    constexpr std::array ToBuild{Toilets, Food, Wastebins, Decorations, Souvenirs};
    const auto count = [&state](JobType need) { return state.GetNeedCount(need); };
    const JobType greatest = *std::ranges::max_element(ToBuild, {}, count);
    if (count(greatest) > 0) return greatest;
    return count(Enclosures) > 0 ? Enclosures : None;
}

void VisitorFigures::TellWish() {
    const ParkState& state = Service<ParkSimulator>()->GetCurrentParkState();
    TellVisitorsWish(this, "menu_visitors_title", GreatestNeed(state));
}

}  // namespace Verantis::Pavilo
