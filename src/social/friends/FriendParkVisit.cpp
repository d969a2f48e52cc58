/*
 * Runs a visit from the loading screen to the return. Execute asks for the friend's park over the
 * message bus, and Begin, called back once it is there, picks jobs from the park's entities and
 * puts a pin for each into tasks. The other methods work from that list: the counts, the choice of
 * pins to show and the camera's next goal. When a pin's done state changes, ShowPins runs again
 * before OnJobDone is raised. GoBack sets leaving, which stops ShowPins for good.
 */
#include "social/friends/FriendParkVisit.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "core/EnumerableExtensions.h"
#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "engine/widgets/Input.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/view/pins/PinLayer.h"
#include "social/friends/FriendTaskPin.h"
#include "ui/hud/LoadingScreenMessages.h"

namespace Verantis::Pavilo {

FriendParkVisit::FriendParkVisit(FriendPointer visited, IMessageBus* bus, IInstanceManager* instances)
    : visited(std::move(visited)), bus(bus), instances(instances) {}
FriendParkVisit::~FriendParkVisit() = default;

void FriendParkVisit::Execute() {
    // The answer may come when the visit is gone, so both callbacks test self before they use it.
    const Ref<FriendParkVisit> self = this;
    const auto begin = [self] {
        if (self) self->Begin();
    };
    const auto fail = [self] {
        if (self) self->OnFailed();
    };
    bus->Publish(ShowLoadingScreenMessage(this, "", visited->Name));
    bus->Publish(SwitchToFriendParkMessage(this, visited->UserId, begin, fail));
}

void FriendParkVisit::Begin() {
    // TotalJobs is read before Add appends, so it is the index of the job being added: with
    // JobsDone at 2, jobs 0 and 1 start as done and the rest as open.
    for (const FriendTask& job : ChooseJobs(Need(instances->Friend()))) Add(job, TotalJobs() < visited->JobsDone);
    ShowPins();
    bus->Publish(ShowCloudLoadingScreenMessage(this, false));
}

// As many as the friend has: by chance, or, where the park offers less, each several times.
std::vector<FriendTask> FriendParkVisit::ChooseJobs(const Instance& park) const {
    std::vector<FriendTask> offered;
    for (const GameEntityPointer& entity : park.EntityManager->GetEntities()) {
        for (IFriendJobProvider* provider : entity->GetModules<IFriendJobProvider>()) {
            std::ranges::move(provider->GetPotentialFriendJobs(), std::back_inserter(offered));
        }
    }
    const auto wanted = static_cast<size_t>(std::max(0, visited->JobsSum()));
    if (wanted <= offered.size()) return GetRandomDistinctElements(std::move(offered), wanted);
    // Goes round the offer: 3 jobs offered and 7 wanted give the indices 0, 1, 2, 0, 1, 2, 0. An
    // empty offer gives no jobs, and testing for it first keeps the modulo from a division by
    // zero.
    std::vector<FriendTask> chosen;
    while (!offered.empty() && chosen.size() < wanted) chosen.push_back(offered[chosen.size() % offered.size()]);
    return chosen;
}

void FriendParkVisit::Add(const FriendTask& job, bool done) {
    const auto pin = std::make_shared<FriendTaskPin>(bus, job);
    tasks.push_back(pin);
    job.Entity->AddModule(pin);
    // Set before DoneChanged is connected, so that jobs done before the visit don't raise
    // OnJobDone.
    if (done) pin->SetDone(true);
    pin->DoneChanged.Connect(this, [this] {
        ShowPins();
        OnJobDone(*this);
    });
}

// One pin at a time for what is to be done several times.
void FriendParkVisit::ShowPins() {
    if (leaving) return;
    std::set<std::pair<const GameEntity*, std::string>> shown;
    const auto add = [&](const FriendTaskPin& pin) { return shown.emplace(pin.Entity(), pin.Job()).second; };
    // Pins already on view claim their entity and job first, or a twin earlier in the list would
    // be shown beside them.
    for (const auto& pin : tasks) {
        if (!pin->VisiblePins().empty()) add(*pin);
    }
    for (const auto& pin : tasks) {
        // Done is tested before add, so that a finished pin claims nothing and an open twin can
        // take its place.
        if (!pin->Done() && add(*pin)) pin->Show();
    }
}

int FriendParkVisit::JobsDone() const {
    return static_cast<int>(std::ranges::count_if(tasks, [](const auto& pin) { return pin->Done(); }));
}

FriendTaskPin* FriendParkVisit::Find(bool done) const {
    const auto found = std::ranges::find(tasks, done, [](const auto& pin) { return pin->Done(); });
    return found == tasks.end() ? nullptr : found->get();
}

// Direction and number of steps are fixed before the loop, because each SetDone alters the count.
// From 3 done to 5, the first two open jobs become done; from 3 to 1, the first two done ones are
// opened again. It stops early when no job is left to change.
void FriendParkVisit::UpdateJobs(int jobsDone) {
    const bool more = jobsDone > JobsDone();
    for (int change = std::abs(jobsDone - JobsDone()); change > 0; --change) {
        FriendTaskPin* next = Find(!more);
        if (!next) return;
        next->SetDone(more);
    }
}

void FriendParkVisit::FocusPin() {
    if (FriendTaskPin* next = Find(false)) next->Focus();
}

// Below a button or a balance nobody could tap it.
static bool IsInReach(const GameEntity& entity) {
    const auto* signs = Application::Current().Scene.FindComponent<PinLayer>();
    const std::optional<Vector3> sign = signs ? signs->MiddleOf(entity) : std::nullopt;
    // GoOn calls this only when it has found a camera, so Need finds one too.
    const Camera& camera = Need(Camera::Watching(Layer::Park));
    if (!sign || camera.MarginAround(*sign) < 0) return false;
    // Nine points are tested, up to a tenth of the camera's size to each side of the sign. A
    // widget at one of them is enough to rule the sign out.
    const float finger = camera.Size() * 0.1F;
    const Matrix screen = camera.Place();
    for (const float x : {-finger, 0.0F, finger}) {
        for (const float y : {-finger, 0.0F, finger}) {
            const Vector2 point = camera.WorldToScreen(*sign + screen.right * x + screen.up * y);
            if (Input::Current()->WidgetAt(point)) return false;
        }
    }
    return true;
}

// The camera stays where it is as soon as one open job is in reach. Otherwise the largest margin
// wins: of -4, -1 and 0.5 the glide goes to 0.5, a sign that is on the screen but covered.
void FriendParkVisit::GoOn() {
    const Camera* camera = Camera::Watching(Layer::Park);
    std::map<float, Cell> open;  // By their place on the screen: the last one is the nearest.
    for (const auto& pin : tasks) {
        const std::optional<Cell> cell = pin->Done() ? std::nullopt : pin->GetPinCell();
        if (!camera || !cell) continue;
        if (IsInReach(*pin->Entity())) return;
        open.emplace(camera->MarginAround(cell->ToVector3()), *cell);
    }
    if (!open.empty()) bus->Publish(GlideMessage(this, open.rbegin()->second));
}

void FriendParkVisit::GoBack() {
    // Set before the pins are hidden, so that ShowPins can't bring them back. A second call ends
    // here and doesn't raise OnReturn again.
    if (std::exchange(leaving, true)) return;
    for (const auto& pin : tasks) pin->Hide();
    OnReturn(*this);
}

}  // namespace Verantis::Pavilo
