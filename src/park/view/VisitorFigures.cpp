#include "park/view/VisitorFigures.h"

#include <algorithm>
#include <cmath>

#include "core/ServiceLocator.h"
#include "core/StringUtils.h"
#include "engine/data/Text.h"
#include "engine/layout/Views.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkSimulator.h"

namespace Verantis::Pavilo {

static const Views<VisitorCountLabel, VisitorHappinessSprite> knownVisitorFigures;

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

}  // namespace Verantis::Pavilo
