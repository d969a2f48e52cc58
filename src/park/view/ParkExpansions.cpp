/*
 * Places the signs at which the player can enlarge their own park, and starts the purchase when
 * one is used. Init listens for the park's arrival and its changes in size, and both lead to
 * CreateButtons, which replaces the whole set of signs. Expand looks up the prices for the next
 * step, moves the view to the sign and sends the request with the sign's direction. While another
 * park is shown, the signs are hidden but kept.
 */
#include "park/view/ParkExpansions.h"

#include <algorithm>

#include "core/ILocalization.h"
#include "core/ParkSwitchedMessage.h"
#include "engine/app/Application.h"
#include "engine/layout/Views.h"
#include "engine/scene/SceneObject.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/view/ParkInputComponent.h"
#include "store/IPaymentManager.h"
#include "store/StorePayments.h"
#include "ui/popups/StandardNotification.h"

namespace Verantis::Pavilo {

static const Views<ParkExpansions, ExpansionButton> knownParkExpansions;

void ExpansionButton::Show(Vector3 place, std::string growsTo) {
    position = place;
    Direction = std::move(growsTo);
}

void ExpansionButton::OnDragStart(const PointerState& pointer) {
    // The sign lies over the park and would otherwise swallow a drag that begins on it.
    Need(InScene().FindComponent<ParkInputComponent>()).TakeOverDrag(pointer);
}

void ParkExpansions::Bind(Bindings& bind) {
    bind("SignNorthWest", signNorthWest)("SignNorthEast", signNorthEast)("SignSouthEast", signSouthEast);
    bind("Expand", &ParkExpansions::Expand);
}

void ParkExpansions::Init() {
    Listen<ParkMessage>([this](const ParkMessage& message) {
        // Other parks send this message too, but the signs belong to the player's own.
        if (message.Sender() != Service<IInstanceManager>()->Own().Park.get()) return;
        expansion = {};  // Nobody waits for what an earlier start has asked for.
        CreateButtons();
    });
    Listen<ParkResizeMessage>(&ParkExpansions::CreateButtons);
    Listen<ParkSwitchedMessage>([this](const ParkSwitchedMessage& message) { OnVisibleButtons(message.IsOwn); });
}

void ParkExpansions::OnVisibleButtons(bool visible) {
    for (auto* button : Host().GetAllBelow<ExpansionButton>(true)) button->Host().SetActive(visible);
}

std::optional<Cell> ParkExpansions::NearestTo(Cell place) const {
    std::vector<Cell> signs;
    for (const auto* sign : Host().GetAllBelow<ExpansionButton>(true)) {
        signs.push_back(Cell::At(sign->GetWorldPosition().value()));
    }
    const auto nearest =
        std::ranges::min_element(signs, {}, [place](Cell sign) { return place.DistanceSquared(sign); });
    // Without signs min_element gives the end, which must not be read.
    return nearest == signs.end() ? std::nullopt : std::optional(*nearest);
}

// Each direction allows six expansions of 20 cells.
void ParkExpansions::CreateButtons() {
    constexpr int Lowest = -69;
    constexpr int Highest = 219;
    constexpr int Distance = 10;
    constexpr int Outside = 5;
    // The old signs go first; otherwise each change in size would leave a second set behind.
    for (auto* button : Host().GetAllBelow<ExpansionButton>(true)) button->Host().Destroy();
    const Rectangle2D park = Service<IInstanceManager>()->Own().Park->ParkData().Area();
    // Signs stand 10 cells apart, and the last keeps more than that from the far corner: for Y
    // from 0 to 40 they are at 5, 15 and 25.
    for (int y = park.Y + Outside; y + Distance < park.Y2(); y += Distance) {
        // Each direction ends by itself: at X = -69 there is still a sign, at -70 none.
        if (park.X >= Lowest) Add(signNorthWest, park.X - Outside, y, "nw");
        if (park.X2() <= Highest) Add(signSouthEast, park.X2() + Outside, y, "se");
    }
    for (int x = park.X + Outside; x + Distance < park.X2() && park.Y >= Lowest; x += Distance) {
        Add(signNorthEast, x, park.Y - Outside, "ne");
    }
    // The park may also change while the player is visiting another one.
    OnVisibleButtons(Service<IInstanceManager>()->IsOwn());
}

void ParkExpansions::Add(const Template& sign, int x, int y, const char* direction) {
    sign.Instantiate<ExpansionButton>(Host()).Show(Cell{x, y}.ToVector3(), direction);
}

bool ParkExpansions::CanHandleExpansion() {
    constexpr int LeastMemory = 1024;
    // Exactly 1024 megabytes are not enough.
    return Application::Current().Device.MemoryMegabytes > LeastMemory;
}

void ParkExpansions::Expand(SceneObject& control) {
    constexpr int Large = 16;
    const int count = Service<IInstanceManager>()->Own().Park->ParkData().Expansions;
    // The number of expansions so far selects the price: after three, the options are
    // "expand_park_fee3" and "expand_park_fee3_free". Those that the store does not know are left
    // out.
    const std::string fee = "expand_park_fee" + std::to_string(count);
    const Service<IPaymentManager> payments;
    std::vector<VOPrice> prices;
    for (const std::string& option : {fee, fee + "_free"}) {
        if (payments->HasBuyOption(option)) prices.push_back(payments->GetBuyOption(option));
    }
    // Only a notice: the purchase below goes on after it.
    if (count >= Large && !CanHandleExpansion()) {
        bus->Publish(ShowErrorMessage(this, Loca::Get("popup_hardware_not_powerful_content"),
                                      Loca::Get("popup_hardware_not_powerful_title")));
    }
    // With no option for this step there is nothing to buy, and the view stays where it is.
    if (prices.empty()) return;
    const auto& sign = Need(control.Get<ExpansionButton>());
    bus->Publish(GlideMessage(this, Cell::At(sign.GetWorldPosition().value())));  // There the player sees the new land.
    expansion.Execute(std::make_shared<ExpandBuildingZoneRequest>(prices, sign.Direction));
}

}  // namespace Verantis::Pavilo
