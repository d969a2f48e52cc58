/*
 * Turns four kinds of purchase into calls through servicePayments and applies the answers to the
 * player's park. A request checks or offers its price and, except for the exchange of money, asks
 * the player in a popup; PerformPurchase then sends the call. The answer reaches
 * OnPerformPurchaseSuccess, which for land, refills and buildings updates the data first and shows
 * effects or messages afterwards. Time passes between these steps, so objects and buildings are
 * tested for null again, and a refill compares its promised factor once more.
 */
#include "store/StorePayments.h"

#include "backend/ILevel.h"
#include "backend/Statistics.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/SoundManager.h"
#include "events/IMiniEventManager.h"
#include "park/buildings/StaticBuildingRecords.h"
#include "park/buildings/StaticBuildingService.h"
#include "park/model/EffectMessages.h"
#include "park/model/EntityMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkSimulator.h"
#include "park/model/SpatialModule.h"
#include "park/objects/ParkScenery.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/TapShield.h"

namespace Verantis::Pavilo {

static const Service<PaymentService> servicePayments;

void ExchangeMoneyRequest::PerformPurchase() { Send(servicePayments->exchangeMoney, Amount()); }

// --- A larger park

void ExpandBuildingZoneRequest::ValidatePrice() {
    // With no options there would be a popup without buttons, so the base class takes over the
    // whole check.
    if (PriceOptions().empty()) return BasePaymentRequest::ValidatePrice();
    std::vector<std::shared_ptr<NotificationButton>> buttons;
    std::string levels;
    for (const VOPrice& option : PriceOptions()) {
        // A price above the player's level still gets its button; the text merely gains a sentence
        // about the level it takes. At level 10, options from levels 5 and 15 make two buttons and
        // one such sentence.
        if (option.MinLevel > Service<IUserLevelProvider>()->Level().Level) {
            levels +=
                " " + Loca::Get("purchase_expand_building_zone_level",
                                {{"currency", Loca::Get(option.GetCurrencyLocaKey())}, {"level", option.MinLevel}});
        }
        // The captured self keeps this request alive for as long as a button holds the handler;
        // this alone would not. The choice must be stored before the check goes on, because
        // PerformPurchase reads it from SelectedPrice.
        const auto buy = [this, self = shared_from_this()](auto&, const VOPrice& chosen) {
            SelectPrice(chosen);
            ValidatePriceOnClient();
        };
        buttons.push_back(std::make_shared<PriceNotificationButton>(option, buy));
    }
    std::string content = Loca::Get("purchase_expand_building_zone_content");
    if (buttons.size() > 1) content += " " + Loca::Get("purchase_expand_building_zone_choose_price");
    ShowConfirmationPopup({
        .Title = Loca::Get("purchase_expand_building_zone_title"),
        .Content = content + levels,
        .Icon = "park_extend",
        .Buttons = buttons,
        .PricesOnButtons = true,
    });
    constexpr double TimeToLook = 1.5;  // Whoever tends many animals with quick taps may have hit a sign of the land.
    Service<IMessageBus>()->Publish(ShieldTapsMessage(this, TimeToLook));
}

void ExpandBuildingZoneRequest::PerformPurchase() {
    // SelectedPrice is dereferenced without a test, so a price must have been selected before this
    // runs.
    Send(servicePayments->expandBuildingZone, SelectedPrice()->Identifier, direction);
}

// All over the land that came with it.
static void CelebrateLand(Object* sender, Rectangle2D before, const VOPark& park) {
    // The park passed in must already be enlarged, and before must be its area from earlier.
    // Effects stand 5 cells apart, starting 5 / 2 = 2 cells in: for X = 0 and X2 = 20 that gives
    // 2, 7, 12 and 17. Points inside the old area are left out.
    const Rectangle2D now = park.Area();
    constexpr int Distance = 5;
    ShowEffectMessage look(sender, EffectType::SpawnEmployeeEffect);
    for (int x = now.X + Distance / 2; x < now.X2(); x += Distance) {
        for (int y = now.Y + Distance / 2; y < now.Y2(); y += Distance) {
            if (!before.Contains(Cell{x, y})) look.GameCells.Add({x, y});
        }
    }
    Service<IMessageBus>()->Publish(look);
    Service<ISoundManager>()->PlaySound(Sounds::Success);
    const bool hasNewGate = park.Expansions <= HighestEntrance;
    Service<IMessageBus>()->Publish(
        PraiseBanner(sender, {.Title = Loca::Get("land_bought_title"),
                              .Content = Loca::Get(hasNewGate ? "land_bought_with_gate" : "land_bought_content"),
                              .Icon = "park_extend"}));
}

void ExpandBuildingZoneRequest::OnPerformPurchaseSuccess(const ExpandBuildingZoneResponse& response) {
    // This comes before any change, so an answer without data or with a width of 0 leaves the park
    // at its old size.
    if (!response.Data || response.Data->CellWidth == 0)
        throw JsonError("the answer doesn't say how large the park is");
    ParkManager& park = *Service<IInstanceManager>()->Own().Park;
    // A copy, taken before ResizePark. Read afterwards, it would be the new area, and
    // CelebrateLand would find no new land in it.
    const Rectangle2D before = park.ParkData().Area();
    park.ResizePark(*response.Data);
    CelebrateLand(this, before, park.ParkData());
    // The statistics service is optional here; without it the land is still bought and celebrated.
    if (const Service<IStatistics> statistics; statistics) {
        statistics->RefreshStat(StatisticTypes::ZooExtensions);
    }
}

// --- What stands in an enclosure

// Without it the park would show something else than was paid for: the call ends the game, and the next start tells.
static const Json& RecordIn(const PaymentAnswer<Json>& response) {
    if (!response.Data.IsObject()) throw JsonError("the answer lacks what was paid for");
    return response.Data;
}

static const char* QuestionFor(EnclosureObjectType type) {
    switch (type) {
        case EnclosureObjectType::Drinking:
            return "purchase_recharge_enclosure_drink_content";
        case EnclosureObjectType::Feeding:
            return "purchase_recharge_enclosure_feed_content";
        case EnclosureObjectType::Toy:
            return "purchase_recharge_enclosure_toy_content";
        default:
            return "purchase_recharge_enclosure_object_content2";
    }
}

// Without a running event the factor is 1, so multiplying by it changes nothing. The cast drops
// fractions: an event value of 2.5 counts as 2.
int RechargeEnclosureObjectRequest::Factor() {
    const VOMiniEvent* event = RunningMiniEvent(VOMiniEvent::EventTypeEnclosureObjectRefill);
    return event ? static_cast<int>(event->Value) : 1;
}

void RechargeEnclosureObjectRequest::OnValidatePriceSuccess() {
    // The factor was fixed when the request was made, so the question and the later comparison use
    // the same number. With 3 charges and a factor of 2 it promises 6.
    ShowConfirmationPopup({
        .Title = Loca::Get("purchase_recharge_enclosure_object_title"),
        .Content = Loca::Get(QuestionFor(object->Template().Type), {{"charges", charges * factor}}),
        .Icon = NotificationIcons::Recharge,
        .ConfirmOnly = true,
    });
}

// The hour may have ended while the question was open.
void RechargeEnclosureObjectRequest::OnPopupConfirmation() {
    // Only a drop stops the purchase: 2 promised and 1 now fails, while 1 promised and 2 now goes
    // through.
    Factor() < factor ? OnFail(PaymentFailure::Invalid, Loca::Get("purchase_event_over")) : PerformPurchase();
}

// It may have been removed meanwhile, here and when the answer comes.
void RechargeEnclosureObjectRequest::PerformPurchase() {
    if (object) Send(servicePayments->rechargeEnclosureObject, object->Id());
}

void RechargeEnclosureObjectRequest::OnPerformPurchaseSuccess(const RechargeEnclosureObjectResponse& response) {
    if (!object) return;
    object->UpdateData(RecordIn(response));
    const GameEntityPointer entity = object->GetEntity();
    // The charges are already updated at this point; without an entity there is just no place for
    // the effect.
    if (!entity) return;
    ShowEffectMessage effect(this, EffectType::RechargeEffect, entity->Spatial->Anchor());
    effect.Delay = 0.5F;
    Bus->Publish(effect);
}

// --- Buildings

void FinishBuildingRequest::OnValidatePriceSuccess() {
    // The building may be gone by now, so the pointer is tested before its data. The hint about
    // the hammer appears only if the building may be accelerated and is nearly done.
    const bool isHammerEnough = building && building->Data().MayAccelerate() && building->Data().IsNearlyDone();
    ShowConfirmationPopup({
        .Title = Loca::Get("purchase_finish_building_title"),
        .Content = Loca::Get("purchase_finish_building_content") +
                   (isHammerEnough ? "\n" + Loca::Get("purchase_finish_building_hammer") : ""),
        .Icon = "fertigstellen_farbig_gross",
        .ConfirmOnly = true,
    });
}

// It may have been removed meanwhile, here and when the answer comes.
void FinishBuildingRequest::PerformPurchase() {
    if (building) Send(servicePayments->finishBuilding, building->Id());
}

void FinishBuildingRequest::OnPerformPurchaseSuccess(const FinishBuildingResponse& response) {
    if (!building) return;
    building->UpdateData(RecordIn(response));
    const GameEntityPointer entity = building->GetEntity();
    if (!entity) return;
    // The new data must be in place before the simulation is updated, and the message goes out
    // last, so that its listeners find the building finished.
    ModuleUpdater(*entity).UpdateSimulation();
    if (const Service<StaticBuildingService> buildings; buildings) buildings->getStaticBuildings();
    Bus->Publish(GameEntityFinishedMessage(this, entity, building->Card()));
}

}  // namespace Verantis::Pavilo
