#include "park/view/pins/PinLayer.h"

#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>

#include "core/Initializer.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/base/Clock.h"
#include "engine/base/Contains.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Services.h"
#include "park/life/TrashManager.h"
#include "park/model/CameraMessages.h"
#include "park/model/EntityManager.h"
#include "park/model/EntityMessages.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/objects/ConstructionModule.h"
#include "park/placement/PlacementMessages.h"
#include "park/view/EntityRenderComponent.h"
#include "park/view/ParkView.h"
#include "park/view/VisualElementComponent.h"
#include "park/view/menu/ContextMenu.h"
#include "ui/popups/TapShield.h"

namespace Verantis::Pavilo {

namespace {

constexpr int AboveAllObjects = 10;
constexpr size_t NewSignsPerFrame = 10;
constexpr float UnitsPerPixel = 0.48F / 45;
constexpr Vector2 SignSize{1, 1.3F};  // About: how much room it takes.
constexpr float TipToMiddle = 72;     // Of its round head, in pixels.
constexpr float Swing = 0.07F;        // Of a sign, up and down.
constexpr float SquareOfMap = 8;
constexpr double InRow = 1.5;  // Seconds between taps of somebody who goes from sign to sign.
constexpr double AtWork = 4;   // Since the last of them.

// --- The plane of the screen

Matrix Plane() {
    static const Matrix plane = Matrix::Compose({}, Quaternion::Euler({30, -45, 0}), {1, 1, 1});
    return plane;
}
Vector2 OnPlane(Vector3 world) { return {Dot(Plane().right, world), Dot(Plane().up, world)}; }
Vector3 InWorld(Vector2 point) { return Plane().Direction({point.x, point.y, 0}); }
Vector2 MiddleOver(Vector2 tip, float scale) { return tip + Vector2{0, TipToMiddle * UnitsPerPixel * scale}; }

Cell SquareAt(Vector2 point) {
    return {static_cast<int>(std::floor(point.x / SquareOfMap)), static_cast<int>(std::floor(point.y / SquareOfMap))};
}

// A phone is 390 points high, however many pixels it has. On a desktop they are pixels, and grow with a large window as
// the park does.
float HeightInPoints() {
    constexpr float HeightOfPhone = 390;
    constexpr float HeightOfDesktop = 800;
    const Application& application = Application::Current();
    const auto pixels = static_cast<float>(application.GetRenderer().Height());
    return application.Device.Kind == DeviceKind::Phone ? HeightOfPhone : std::min(pixels, HeightOfDesktop);
}

// In a low view signs would be too small to read and to hit.
float LeastScale() {
    constexpr float HighEnough = 550;
    return std::max(1.0F, HighEnough / HeightInPoints());
}

// What the screen shows, with room for signs whose objects stand outside.
Rectangle ViewOf(const Camera& camera) {
    constexpr float Aside = 2;
    constexpr float HighestObject = 8;
    const Vector2 low = OnPlane(camera.ViewportToWorld({0, 0, 0})) - Vector2{Aside, HighestObject};
    const Vector2 high = OnPlane(camera.ViewportToWorld({1, 1, 0})) + Vector2{Aside, Aside};
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// --- Looks

const char* BaseFor(const std::string& pin, bool ofAnObjectForAnimals) {
    if (ofAnObjectForAnimals) return "pin_base_object";
    static const std::map<std::string, const char*, std::less<>> bases{
        {"collect", "pin_base_money"}, {"water", "pin_base_water"},     {"dispose_waste", "pin_base_waste"},
        {"clean", "pin_base_need"},    {"feed", "pin_base_need"},       {"occupy", "pin_base_need"},
        {"dna", "pin_base_need"},      {"breed_sign_n", "breed_sign_n"}};  // Whole already.
    const auto found = bases.find(pin);
    return found == bases.end() ? "pin_base" : found->second;
}

Vector2 GroundOf(const GameEntity& entity) {
    const Vector3 place{entity.Spatial->X(), 0, -entity.Spatial->Y()};
    return OnPlane(entity.Spatial->OccupiedCells().WorldCenter().value_or(place));
}

constexpr float Lowest = 0.4F;  // Above the ground.

// Where the picture of an object ends above: its largest one, for smoke and water never stand still. A sign touches it.
std::optional<Vector2> TopOf(const SceneObject& object) {
    constexpr float Touch = 0.15F;
    const VisualElementComponent* picture = Need(object.Get<GameEntityComponent>()).LargestPicture();
    if (!picture) return {};
    const Bounds bounds = picture->LocalBounds();
    const Vector2 top = OnPlane(picture->Place().Point({bounds.center.x, bounds.High().y, 0}));
    return Vector2{top.x, std::max(top.y - Touch, OnPlane(picture->WorldPosition()).y + Lowest)};
}

}  // namespace

void PinLayer::OnCreated() {
    SetSortingOrder(AboveAllObjects);
    auto& bus = *Service<IMessageBus>();
    bus.Subscribe<ShowPinMessage>(this, [this](const ShowPinMessage& message) {
        if (message.PinProvider) Add(*message.PinProvider, message.PinType);
    });
    bus.Subscribe<HidePinMessage>(this, &PinLayer::Remove);
    bus.Subscribe<EntityMovedMessage>(this, [this](const EntityMovedMessage& message) {
        const auto sign = signs.find(message.Entity.get());
        if (sign != signs.end()) PutOnMap(*message.Entity, sign->second);
    });
    bus.Subscribe<EntitiesAddedMessage>(this, [this](const EntitiesAddedMessage& message) {
        for (const GameEntityPointer& entity : message.Entities) AddPinsOf(*entity);
    });
    bus.Subscribe<EntitiesRemovedMessage>(this, [this](const EntitiesRemovedMessage& message) {
        for (const GameEntityPointer& entity : message.Entities) Forget(entity.get());
    });
    bus.Subscribe<DeInitializeApplicationMessage>(this, [this](const auto&) {
        if (view) Show(nullptr, *view);
    });
    bus.Subscribe<ShowObstaclesMessage>(this, [this](const auto& message) { obstacles = message.Entities; });
    bus.Subscribe<HitTestMessage>(this, &PinLayer::AnswerTap);
}

void PinLayer::Show(IEntityManager* newPark, const ParkView& parkView) {
    signs.clear();
    map.clear();
    walkers.clear();
    inView.clear();
    park = newPark;
    view = &parkView;
    if (!newPark) return;
    for (const GameEntityPointer& entity : newPark->GetEntities()) AddPinsOf(*entity);
}

// --- What comes and goes

// That it had before it came into the park.
void PinLayer::AddPinsOf(const GameEntity& entity) {
    for (IPinProvider* provider : entity.GetModules<IPinProvider>()) {
        for (const std::string& type : provider->VisiblePins()) Add(*provider, type);
    }
}

void PinLayer::Add(IPinProvider& provider, const std::string& type) {
    const GameEntity* entity = provider.Entity();
    if (!entity || !entity->Spatial || !park || park != &entity->EntityManager()) return;
    const auto [sign, isNew] = signs.try_emplace(entity);
    if (isNew) PutOnMap(*entity, sign->second);
    std::vector<Pin>& pins = sign->second.Pins;
    const auto* module = dynamic_cast<const PinModule*>(&provider);
    const Pin pin{&provider, type, module && std::string_view(module->PinBaseType) == PinBase::Variant1};
    if (!Contains(pins, pin)) pins.push_back(pin);
}

void PinLayer::Remove(const HidePinMessage& message) {
    const GameEntity* entity = message.PinProvider ? message.PinProvider->Entity() : nullptr;
    const auto sign = signs.find(entity);
    if (sign == signs.end()) return;
    std::vector<Pin>& pins = sign->second.Pins;
    std::erase_if(pins, [&](const Pin& pin) {
        return !pin.Provider || pin == Pin{message.PinProvider, message.PinType};
    });
    if (pins.empty()) Forget(entity);
}

void PinLayer::Forget(const GameEntity* entity) {
    const auto sign = signs.find(entity);
    if (sign == signs.end()) return;
    TakeOffMap(entity, sign->second);
    signs.erase(sign);
    std::erase_if(inView, [entity](const SignInView& shown) { return shown.Entity == entity; });
}

void PinLayer::PutOnMap(const GameEntity& entity, Sign& sign) {
    TakeOffMap(&entity, sign);
    sign.Ground = GroundOf(entity);
    if (entity.Renderer->Layer == RenderLayer::Agent) return walkers.push_back(&entity);
    map[SquareAt(sign.Ground)].push_back(&entity);
}

void PinLayer::TakeOffMap(const GameEntity* entity, const Sign& sign) {
    if (std::erase(walkers, entity) > 0) return;
    const auto square = map.find(SquareAt(sign.Ground));
    if (square == map.end()) return;
    std::erase(square->second, entity);
    if (square->second.empty()) map.erase(square);
}

// --- What is seen

void PinLayer::OnLateFrame() {
    std::vector<SignInView> candidates = Gather();
    MakeRoom(candidates);
    std::erase_if(candidates, [](const SignInView& sign) { return !sign.Of->Stands; });
    std::ranges::sort(candidates, std::greater(), [](const SignInView& sign) { return sign.Tip.y; });
    for (SignInView& sign : candidates) Show(sign);
    inView = std::move(candidates);
}

std::vector<PinLayer::SignInView> PinLayer::Gather() {
    std::vector<SignInView> found;
    const Camera* camera = Camera::Watching(Layer::Park);
    if (!camera || signs.empty()) return found;
    const float usual = LeastScale();
    const auto add = [&](const GameEntity* entity, Sign& sign, bool walks) {
        constexpr float OfWalkers = 1.5F;
        const IPinProvider* provider = sign.Pins.front().Provider.Get();
        const float scale = std::max({usual, walks ? OfWalkers : 1, provider ? provider->GetScale() : 1});
        if (MayCall(entity, sign)) found.push_back({entity, &sign, TipOver(*entity, sign), walks, scale});
    };
    const Rectangle seen = ViewOf(*camera);
    for (const GameEntity* entity : walkers) {
        Sign& sign = signs.at(entity);
        sign.Ground = GroundOf(*entity);
        if (seen.Contains(sign.Ground)) add(entity, sign, true);
    }
    const Cell first = SquareAt({seen.x, seen.y});
    const Cell last = SquareAt({seen.Right(), seen.Top()});
    for (int x = first.X; x <= last.X; ++x) {
        for (int y = first.Y; y <= last.Y; ++y) {
            const auto square = map.find({x, y});
            if (square == map.end()) continue;
            for (const GameEntity* entity : square->second) add(entity, signs.at(entity), false);
        }
    }
    return found;
}

void PinLayer::SetHandsAreFull(bool value) {
    handsAreFull = value;
    SetSortingOrder(value ? ArrowsAndSigns : AboveAllObjects);
}

bool PinLayer::MayCall(const GameEntity* entity, const Sign& sign) const {
    return !handsAreFull || (sign.Pins.front().Type == TrashModule::Pin &&
                             Contains(obstacles, entity, [](const auto& obstacle) { return obstacle.get(); }));
}

// Of its object, wherever that walks.
Vector2 PinLayer::TipOver(const GameEntity& entity, const Sign& sign) const {
    constexpr float UnitsPerOffset = 1 / 25.0F;
    const IPinProvider* provider = sign.Pins.front().Provider.Get();
    const Vector2 offset = provider ? provider->GetOffset() * UnitsPerOffset : Vector2{};
    const SceneObject* object = view ? view->GetGameObjectByEntity(entity) : nullptr;
    const Vector2 top = (object ? TopOf(*object) : std::nullopt).value_or(sign.Ground + Vector2{0, Lowest});
    return {top.x + offset.x, top.y - offset.y};
}

static bool CoverEachOther(Vector2 a, Vector2 b, float distance) {
    return std::abs(a.x - b.x) < SignSize.x * distance && std::abs(a.y - b.y) < SignSize.y * distance;
}

// Thirsty plants are many, and patient: their signs leave the room to others. A building site's hammer is what the
// player has just been told to tap, and one tap at a trough does the work of many.
// Whoever looks for their money shouldn't have to clear away litter first.
int PinLayer::Urgency(const Pin& pin) {
    if (pin.Type == "water") return 0;
    if (pin.Type == TrashModule::Pin) return 1;
    return pin.Type == ConstructionModule::Pin || pin.ServesWholePen ? 3 : 2;
}

// Those whose places it takes. None: somebody there goes first.
std::optional<std::vector<PinLayer::Sign*>> PinLayer::WhoGivesWay(const SignInView& sign,
                                                                  const std::vector<SignInView>& candidates) {
    constexpr float BetweenPatient = 2.2F;
    constexpr float BetweenEqual = 1.3F;
    constexpr float BetweenOthers = 0.8F;
    const int urgency = Urgency(sign.Of->Pins.front());
    const float scale = LeastScale();
    std::vector<Sign*> others;
    for (const SignInView& other : candidates) {
        if (!other.Of->Stands) continue;
        const int theirs = Urgency(other.Of->Pins.front());
        const float distance = theirs != urgency ? BetweenOthers : urgency == 0 ? BetweenPatient : BetweenEqual;
        if (!CoverEachOther(sign.Tip, other.Tip, distance * scale)) continue;
        if (urgency <= theirs) return {};
        others.push_back(other.Of);
    }
    return others;
}

void PinLayer::MakeRoom(std::vector<SignInView>& candidates) const {
    size_t added = 0;
    for (const SignInView& sign : candidates) {
        if (sign.Of->Stands || added == NewSignsPerFrame) continue;
        const auto others = WhoGivesWay(sign, candidates);
        if (!others) continue;
        for (Sign* other : *others) other->Stands = false;
        sign.Of->Stands = true;
        sign.Of->Face = nullptr;
        ++added;
    }
}

// It pops up, and goes up and down from then on.
void PinLayer::Show(SignInView& sign) {
    constexpr double TimeToGrow = 0.35;
    constexpr float Pace = 2.4F;
    const double now = InScene().GetTasks().GetClock().GameTime();
    const Look& look = LookOf(sign.Of->Pins.front());
    if (std::exchange(sign.Of->Face, &look) != &look) sign.Of->Since = now;
    RememberPlace(sign, now);
    sign.Face = look;
    const auto grown = static_cast<float>(std::min(1.0, (now - sign.Of->Since) / TimeToGrow));
    sign.Size = sign.Scale * Eased(Ease::BackOut, grown);
    sign.Tip.y += Swing * (1 + std::sin(static_cast<float>(std::fmod(now, 1000)) * Pace + sign.Of->Ground.x));
}

void PinLayer::RememberPlace(SignInView& sign, double now) {
    constexpr double HalfOfReaction = 1.5;
    auto& [earlier, latest] = sign.Of->FormerTips;
    if (sign.Of->Since == now) earlier = latest = sign.Tip;
    if (now < sign.Of->NextLook) return;
    earlier = std::exchange(latest, sign.Tip);
    sign.Of->NextLook = now + HalfOfReaction;
}

const PinLayer::Look& PinLayer::LookOf(const Pin& pin) {
    const std::string base = BaseFor(pin.Type, pin.ServesWholePen);
    Look& look = looks[base + "/" + pin.Type];
    if (!look.Base) look = {FindSprite(base), base == pin.Type ? nullptr : FindSprite(pin.Type)};
    return look;
}

// The whole plane: what is not in view isn't drawn anyway.
Bounds PinLayer::WorldBounds() const { return {{}, {1e5F, 1e5F, 1e5F}}; }

void PinLayer::Draw(Canvas& canvas) const {
    constexpr float IconSize = 56;
    for (const SignInView& sign : inView) {
        const float scale = sign.Size * UnitsPerPixel;
        Matrix place = Plane();
        place.right = place.right * scale;
        place.up = place.up * scale;
        place.origin = InWorld(sign.Tip);
        if (sign.Face.Base) canvas.DrawSprite(place, *sign.Face.Base, {1, 1, 1, 1});
        if (!sign.Face.Icon) continue;
        const Vector3 size = sign.Face.Icon->LocalBounds().size;
        const float fit = IconSize / std::max({size.x, size.y, 1.0F});
        place.origin = place.Point({0, TipToMiddle, 0});
        place.right = place.right * fit;
        place.up = place.up * fit;
        canvas.DrawSprite(place, *sign.Face.Icon, {1, 1, 1, 1});
    }
}

std::optional<Vector3> PinLayer::MiddleOf(const GameEntity& entity) const {
    const auto sign = std::ranges::find(inView, &entity, &SignInView::Entity);
    if (sign == inView.end()) return {};
    return InWorld(MiddleOver(sign->Tip, sign->Scale));
}

const GameEntity* PinLayer::Find(const std::string& pin) const {
    const Camera* camera = Camera::Watching(Layer::Park);
    const Vector2 middle = camera ? OnPlane(camera->Host().Position()) : Vector2{};
    const GameEntity* found = nullptr;
    float least = 0;
    for (const SignInView& sign : inView) {
        const float distance = (sign.Tip - middle).Length();
        if (sign.Of->Pins.front().Type != pin || (found && distance >= least)) continue;
        found = sign.Entity;
        least = distance;
    }
    return found;
}

void PinLayer::BringForward(const std::string& pin) {
    for (auto& [entity, sign] : signs) {
        const auto found = std::ranges::find(sign.Pins, pin, &Pin::Type);
        if (found != sign.Pins.end()) std::rotate(sign.Pins.begin(), found, found + 1);
    }
}

// --- Taps

constexpr float SizeInRow = 2 * SignSize.x;

// A finger, or a quick mouse, may miss the middle by 22 points to each side.
static float SizeForFingers(const Camera& camera) {
    constexpr float WidthOfFinger = 45;
    return 2 * camera.Size() * WidthOfFinger / HeightInPoints();
}

// Whoever feeds one animal after the other doesn't want to go anywhere.
static bool OpensWindow(const std::string& pin) {
    using namespace ContextMenuIcons;
    return Contains({"breed_sign_n", Breeding, Museum, Administration, Aquarium}, pin);
}

// How well it hits a sign with its tip there, the least the best; none: it misses. Those that open windows come last,
// unless they are hit exactly, and those that have left the place come after those that stand there. Whoever taps one
// after the other aims at where they were a moment ago: those have more room then.
std::optional<PinLayer::Aim> PinLayer::AimAt(const SignInView& sign, Vector2 tip, const Finger& finger) {
    constexpr float Step = 0.7F;                                 // Who walks has gone on when the finger arrives.
    const bool hasLeft = (tip - sign.Tip).Length() > 3 * Swing;  // Else it only goes up and down.
    const Vector2 middle = MiddleOver(hasLeft ? tip : sign.Tip, sign.Scale);
    const Vector2 drawn = SignSize * sign.Scale + Vector2{1, 1} * (sign.Walks ? 2 * Step : 0);
    const bool opensWindow = OpensWindow(sign.Of->Pins.front().Type);
    const float least = finger.InRow && !opensWindow ? std::max(finger.Width, SizeInRow) : finger.Width;
    const auto isWithin = [&](Vector2 size) {
        const Vector2 corner = middle - size * 0.5F;
        return Rectangle{corner.x, corner.y, size.x, size.y}.Contains(finger.Place);
    };
    const float lowest = middle.y - std::max(drawn.y, SizeInRow) / 2;  // Its object can be tapped from afar, too.
    if (finger.Place.y < lowest || !isWithin({std::max(drawn.x, least), std::max(drawn.y, least)})) return {};
    const bool comesLast = opensWindow && (finger.InRow || hasLeft || !isWithin(drawn));
    return Aim(comesLast, hasLeft, (middle - finger.Place).Length());
}

const PinLayer::SignInView* PinLayer::SignAt(const Finger& finger) const {
    const SignInView* found = nullptr;
    std::optional<Aim> best;
    for (const SignInView& sign : inView) {
        const auto [earlier, latest] = sign.Of->FormerTips;
        for (const Vector2 tip : {sign.Tip, earlier, latest}) {
            const std::optional<Aim> aim = AimAt(sign, tip, finger);
            if (!aim || (best && *aim >= *best)) continue;
            found = &sign;
            best = aim;
        }
    }
    return found;
}

bool PinLayer::IsInUse() const { return RealTime() < lastTap + AtWork; }

void PinLayer::AnswerTap(const HitTestMessage& message) {
    constexpr double InQuickRow = 1;  // Seconds since the last tap at a sign.
    const Camera* camera = Camera::Watching(Layer::Park);
    if (message.Result.Handled || !Running() || !camera) return;
    const double sinceLast = RealTime() - lastTap;
    const Vector2 finger = OnPlane(message.Ray.origin);
    const SignInView* sign = SignAt({finger, SizeForFingers(*camera), sinceLast < InRow});
    message.Result.Handled = sign != nullptr;
    if (!sign) {
        message.Result.MissesSign = IsInUse() && SignAt({finger, SizeInRow});
        if (sinceLast < InQuickRow) message.Result.AfterSignOf = lastTapped;
        return;
    }
    Answer(*sign);
}

// What opens a window isn't always meant: in a quick row of taps, the animal may have walked on in its home, or the
// sign has just come up below the finger. In a slower one, the next tap is on its way to another sign.
void PinLayer::Answer(const SignInView& sign) {
    constexpr double BeforeSeen = 0.8;
    constexpr double BeforeUsed = 1.1;  // The window that it opens.
    const double sinceLast = RealTime() - lastTap;
    const std::string& type = sign.Of->Pins.front().Type;
    const bool opensWindow = OpensWindow(type);
    const bool isNew = InScene().GetTasks().GetClock().GameTime() - sign.Of->Since < BeforeSeen;
    const bool isOverAnimals = type == "breed_sign_n";
    if (opensWindow && sinceLast < BeforeSeen && (isNew || isOverAnimals)) return;
    Click(sign.Entity);
    if (opensWindow && sinceLast < InRow) Service<IMessageBus>()->Publish(ShieldTapsMessage(this, BeforeUsed));
}

bool PinLayer::Claims(const Ray& tap) {
    if (!Running()) return false;
    if (const SignInView* sign = SignAt({OnPlane(tap.origin), 0, true})) {
        Answer(*sign);
        return true;
    }
    return IsInUse();
}

bool PinLayer::ReachesAnimal(const Ray& tap) {
    constexpr float ACellToEachSide = 3;
    const SignInView* sign = Running() ? SignAt({OnPlane(tap.origin), ACellToEachSide}) : nullptr;
    if (!sign) return false;
    const Pin& pin = sign->Of->Pins.front();
    if (OpensWindow(pin.Type) || !pin.Provider || !IsOfType(*pin.Provider->Entity(), GameEntityType::Animals)) {
        return false;
    }
    Answer(*sign);
    return true;
}

void PinLayer::Click(const GameEntity* entity) {
    lastTap = RealTime();
    lastTapped = entity;
    const Pin pin = signs.at(entity).Pins.front();
    if (pin.Provider) pin.Provider->PinClicked(pin.Type);
    Service<IMessageBus>()->Publish(PinClickedMessage(this, pin.Type));
    const auto sign = signs.find(entity);
    if (sign == signs.end()) return;
    std::erase(sign->second.Pins, pin);  // Unless its provider has taken it away itself.
    if (sign->second.Pins.empty()) Forget(entity);
}

}  // namespace Verantis::Pavilo
