/*
 * Reads cards from the catalogue and from the device, tracks what the player has of them, and
 * builds their names and descriptions. SetCount announces a changed count on the message bus, and
 * both Update and FullyUpdate go through it, while UpdateUserHasCardInfos writes silently.
 * Description fills the places in a card's text; ReplacedDescription appends values worked out
 * from building templates, the running park and the staff on offer.
 */
#include "cards/Card.h"

#include <algorithm>

#include "backend/IGameConstants.h"
#include "cards/CardMessages.h"
#include "cards/CardRecords.h"
#include "cards/ICardManager.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/MathUtil.h"
#include "core/ServiceLocator.h"
#include "core/StringUtils.h"
#include "engine/data/Text.h"
#include "events/ISeasonEventManager.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkSimulator.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/staff/EmployeeManager.h"

namespace Verantis::Pavilo {

namespace {

constexpr int64_t ReleaseXpDivisor = 50;  // A released animal brings 2 % of its value as experience.

// A name that this client doesn't know yet must not cost the player the card.
template <class T, T Unknown>
T ReadName(const Json& json) {
    // A missing name gives Unknown without a warning; only a name that can't be parsed is logged.
    if (!json) return Unknown;
    const auto value = ParseEnum<T>(json.Text(), IgnoreCase);
    if (!value) Logger::Log("A card has an unknown value: " + json.Compact(), LogLevel::Warning);
    return value.value_or(Unknown);
}

// A missing rarity stays empty, an empty text means Common, and an unknown name becomes the zero
// value of the enum.
std::optional<CardRarity> ReadRarity(const Json& json) {
    if (!json) return {};
    return json.Text().empty() ? CardRarity::Common : ReadName<CardRarity, CardRarity{}>(json);
}

// Null if there is no factory for the type, no template for the card, or one of another class.
// Callers have to test for it.
template <class Template>
std::shared_ptr<Template> FindTemplate(const VOCard& card) {
    const Service<IFactoryManager> factories;
    auto* factory = factories ? factories->GetFactoryByCard(card.Type) : nullptr;
    return factory ? std::dynamic_pointer_cast<Template>(factory->GetTemplateByCardID(card.Id)) : nullptr;
}

TextTokens LandmarkValues(const VOCard& card) {
    const auto landmark = FindTemplate<VOLandmarkTemplate>(card);
    if (!landmark || !landmark->RewardsActive) return {};
    const bool premium = landmark->ChargeCurrency == "premium";
    TextTokens values{{"cooldown", DateUtils::DurationString(landmark->RewardDuration)},
                      {"charges", landmark->Charges.value_or(0)},
                      {"chargePrice", landmark->ChargePrice},
                      {"chargeCurrency", Loca::Get(premium ? "currency_premium" : "currency_default")}};
    const Service<ISeasonEventManager> events;
    // Without the event service the currency is empty too, so events can be used without a test
    // after the return below.
    const std::string currency = events ? events->GetEventCurrency() : "";
    if (currency.empty()) return values;
    values.emplace_back("currency", Loca::Get(currency));
    values.emplace_back("points", events->GetEventCurrencyForCard(card.Id));
    return values;
}

// In coins a minute, for the whole park: it takes visitors from those that serve the same need.
float GainFrom(const VOBuildingTemplate& stall, float served) {
    const Service<ParkSimulator> simulator;
    const int visitors = simulator ? simulator->GetCurrentParkState().CountVisitors() : 0;
    if (visitors == 0) return stall.Income;  // The back end hasn't told yet.
    // The share of all visitors that one stall serves. With 200 visitors and 50 served by each
    // stall it is 0.25: two standing stalls of the type cover 0.5, and the new one makes it 0.75.
    // The return above also keeps this from dividing by zero.
    const float coverageOfEach = served / static_cast<float>(visitors);
    float coverage = 0;
    float income = 0;
    const auto& park = *Service<IInstanceManager>()->Own().EntityManager;
    for (const auto* other : park.GetModules<BuildingDataProvider>(GameEntityType::Buildings)) {
        if (other->Type() != stall.Type) continue;
        income += other->Template().Income;
        coverage += coverageOfEach;
    }
    // The simulator exists here, since without it the visitors count as 0 and the method has
    // returned.
    const ParkState& state = simulator->GetCurrentParkState();
    // Income of all stalls of the type with the new one, less their income without it. What the
    // new stall takes from the others is thereby already subtracted.
    return state.IncomeOfAll(income + stall.Income, coverage + coverageOfEach) - state.IncomeOfAll(income, coverage);
}

// What one compares before one buys a stall.
std::string ValuesOfStall(const VOBuildingTemplate& stall) {
    constexpr float WorthTelling = 0.5F;
    // The constant is looked up by the type's name in lower case. A type without such a constant
    // gets no values at all.
    const std::string served = "visitors_per_" + LowerCase(EnumName(stall.Type));
    if (stall.Income <= 0 || !Const::Has(served)) return "";
    const float gain = GainFrom(stall, Const::GetNumber(served));
    // A gain below half a coin, or a negative one, chooses the second text.
    return "\n" + Loca::Get(gain >= WorthTelling ? "card_stall_values" : "card_stall_suffices",
                            {{"income", MathUtil::RoundToRead(gain)},
                             {"visitors", Const::GetNumber(served)},
                             {"most", stall.FullTill()}});
}

// Whoever has spent all on an office has nobody to work there.
std::string ValuesOfOffice() {
    const Service<IEmployeeManager> staff;
    std::vector<EmployeePointer> offers = staff ? staff->GetEmployees() : std::vector<EmployeePointer>();
    // Prices in different currencies can't be compared, so only offers in the default one remain.
    // The list is a copy, and the manager keeps its own.
    std::erase_if(offers, [](const EmployeePointer& offer) { return offer->Price.Kind != Currency::Default; });
    const auto cheapest =
        std::ranges::min_element(offers, {}, [](const EmployeePointer& offer) { return offer->Price.Price; });
    // With no offer left, min_element returns the end, which must not be dereferenced.
    if (cheapest == offers.end()) return "";
    return "\n" + Loca::Get("card_office_values",
                            {{"wage", (*cheapest)->Price.Price}, {"duration", (*cheapest)->DurationText()}});
}

std::string ValuesOfBuilding(const VOCard& card) {
    const auto building = FindTemplate<VOBuildingTemplate>(card);
    if (!building) return "";
    const bool isOffice = building->Type == BuildingType::Administration;
    std::string values = isOffice ? ValuesOfOffice() : ValuesOfStall(*building);
    if (building->BuildDuration <= 0) return values;
    // The values begin with a line break of their own, so the building time follows them after a
    // space. If there are none, it brings the line break itself.
    return values + (values.empty() ? "\n" : " ") +
           Loca::Get("card_building_time", {{"duration", DateUtils::DurationString(building->BuildDuration)}});
}

// What the description has places for.
TextTokens DescriptionValues(const VOCard& card) {
    return card.Type == CardType::Landmark ? LandmarkValues(card) : TextTokens();
}

}  // namespace

std::unique_ptr<VOCard> VOCard::Create(const Json& record) {
    return record.Has("id") ? std::make_unique<VOCard>() : nullptr;
}

void VOCard::Fields(JsonFields& json) {
    json("id", Id)("name", Name)("type", Type, ReadName<CardType, CardType::Unknown>)("placement_xp", PlacementXp);
    json("exclude_terrain_type", ExcludeTerrainType)("category", Category)("rarity", Rarity, ReadRarity);
    json("stack_size", StackSize)("unique", Unique)("in_shop", InShop)("in_trade", InTrade);
    json("in_giftshop", InGiftshop)("in_booster", InBooster)("dimension", Dimension)("free_space", FreeSpace);
    json("price_id", Price.Id)("currency", Price.Kind, ReadName<Currency, Currency::Default>)("price", Price.Price);
    json("level", Price.MinLevel)("normalized", Price.SellPrice)("count", count)("last_action", LastAction);
    json("xp_count", XpCount)("built", Built)("parts", Parts)("redeem_card_id", RedeemCardId);
}

// Some keys are spelled differently from those of VOCard::Fields, such as Id, Dimension and
// redeemCardId. A new member that should survive storing has to be added here as well.
// ManuallyUnlocked and the card infos are only in this list.
void StoredCard::Fields(JsonFields& json) {
    VOCard& card = *Card;
    json("Id", card.Id)("name", card.Name)("type", card.Type)("placement_xp", card.PlacementXp);
    json("exclude_terrain_type", card.ExcludeTerrainType)("category", card.Category)("rarity", card.Rarity);
    json("stack_size", card.StackSize)("unique", card.Unique)("in_shop", card.InShop)("in_trade", card.InTrade);
    json("in_giftshop", card.InGiftshop)("in_booster", card.InBooster)("Dimension", card.Dimension);
    json("FreeSpace", card.FreeSpace)("price_id", card.Price.Id)("Currency", card.Price.Kind);
    json("price", card.Price.Price)("level", card.Price.MinLevel)("normalized", card.Price.SellPrice);
    json("count", card.count)("last_action", card.LastAction)("xp_count", card.XpCount)("built", card.Built);
    json("manually_unlocked", card.ManuallyUnlocked)("cardInfos", card.infos)("parts", card.Parts);
    json("redeemCardId", card.RedeemCardId);
}

void StoredCard::AfterRead() {
    // The link back to the card is weak, so that a card and its infos don't keep each other alive.
    for (const auto& info : Card->infos) info->Card = Card;
}

std::shared_ptr<ICardInfo> ICardInfo::Create(const Json& record) {
    const Service<ICardManager> cards;
    return cards ? cards->ReadCardInfo(record) : nullptr;
}

// The card has to be owned by a shared_ptr, or shared_from_this throws. The value is stored before
// the message goes out, so listeners already read the new count. Going from no count to 0 is no
// change and sends nothing.
void VOCard::SetCount(int value) {
    const int old = Count();
    count = value;
    if (value != old) Service<IMessageBus>()->Publish(UserCardChangedMessage(this, shared_from_this(), old, value));
}

// The fraction is dropped: a SellPrice of 149 brings 2, and one below 50 brings nothing.
int VOCard::ReleaseXp() const { return static_cast<int>(Price.SellPrice / ReleaseXpDivisor); }

std::string VOCard::Translation() const {
    if (Name.empty()) return "";
    // The name of a money card has a place for the amount.
    if (Type == CardType::Money)
        return Loca::Get(Name + "_name", {{"coins", StringUtils::FormatNumber(Price.SellPrice)}});
    const std::string& name = Loca::Get(Name + "_name");
    // A card with a RedeemCardId is named as a part of what it completes.
    return RedeemCardId ? Loca::Get("part_name", {{"name", name}}) : name;
}

std::string VOCard::Description() const {
    // A random part stands for no certain card, so its text tells the rarity instead; without one
    // it counts as Common.
    if (IsRandom && Type == CardType::Part) {
        const auto rarity = static_cast<int>(Rarity.value_or(CardRarity::Common));
        return Loca::Get("random_part_description", {{"rarity", rarity}});
    }
    return Name.empty() ? "" : Loca::Get(Name + "_description", DescriptionValues(*this));
}

std::string VOCard::ReplacedDescription() const { return Description() + ValuesOfBuilding(*this); }

// Who hears of a grown count finds the new time with it, so that the card stands among the latest.
void VOCard::Update(const VOCard& card) {
    // When the count grows from 2 to 3, the new time is set before SetCount sends its message.
    // When it falls from 3 to 2, listeners still see the old time, and the line after SetCount
    // replaces it.
    if (Count() == 0 || Count() < card.Count()) LastAction = card.LastAction;
    SetCount(card.Count());
    LastAction = card.LastAction;
    Built = card.Built;
}

void VOCard::FullyUpdate(const VOCard& card) {
    LastAction = card.LastAction;
    InShop = card.InShop;
    InTrade = card.InTrade;
    InGiftshop = card.InGiftshop;
    ManuallyUnlocked = card.ManuallyUnlocked;
    Name = card.Name;
    Price = card.Price;
    Rarity = card.Rarity;
    StackSize = card.StackSize;
    Type = card.Type;
    Unique = card.Unique;
    // Last, so that listeners to the message find the other fields already replaced.
    SetCount(card.Count());
}

void VOCard::UpdateUserHasCardInfos(const UserHasCardData& data) {
    // Written directly and not by SetCount, so no UserCardChangedMessage goes out.
    count = data.Count;
    LastAction = data.LastAction;
    XpCount = data.XpCount;
    Built = data.Built;
    ManuallyUnlocked = data.ManuallyUnlocked;
}

// GetCardInfo returns the first match, so a second info of the same class is kept but not found by
// it.
void VOCard::AddCardInfo(std::shared_ptr<ICardInfo> info) { infos.push_back(std::move(info)); }

}  // namespace Verantis::Pavilo
