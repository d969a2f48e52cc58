/*
 * Runs the needs of an animal, which sink from 100 towards 0 and show a pin when they get there. A
 * clicked pin, or a worker's job, leads through CommitPinAction or HandleDna to an action in the
 * lazy batch. The animal changes at once, before the back end answers; a failed need is taken back
 * by its undo, and records that arrive meanwhile must not overwrite it. Answers come in through
 * UpdateData and ActionDone. Experience and samples are only announced here, as messages for the
 * view and others.
 */
#include "park/objects/AnimalDataProvider.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "backend/Statistics.h"
#include "backend/UserRecords.h"
#include "cards/Card.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"
#include "events/IMiniEventManager.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/ParkAnswers.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/objects/EnclosureDecorationDataProvider.h"
#include "park/objects/EnclosureObjectDataProvider.h"
#include "park/objects/KindFactories.h"
#include "park/view/effects/FloatingTexts.h"
#include "park/view/pins/DynamicPins.h"

namespace Verantis::Pavilo {

AnimalDataProvider::AnimalDataProvider(GameEntityType type, const std::shared_ptr<VOAnimalsTemplate>& objectTemplate,
                                       const std::shared_ptr<VOAnimal>& data, ExecutionBatchManager* batches)
    : ResidentDataProvider(type, objectTemplate, data, batches) {
    // An id in both lists ends without the job, because the deleted ones are handled last.
    Service<IMessageBus>()->Subscribe<ChangeDnaPinsMessage>(this, [this](const ChangeDnaPinsMessage& message) {
        if (Contains(message.Active, Id())) SetDnaJob(true);
        if (Contains(message.Deleted, Id())) SetDnaJob(false);
    });
}

// Shows nothing for an animal that the back end doesn't know yet; UpdateData makes up for that
// when its first record comes.
void AnimalDataProvider::OnOwnerSet() { ShowNeedPins(); }

EnclosureContainerModule* AnimalDataProvider::Home() const {
    return ModuleOf<EnclosureContainerModule>(EnclosureEntity());
}

// --- Who it is

std::string AnimalDataProvider::DefaultSound() const { return Replace(GameObjectType(), "_baby", "") + "_sound"; }

// A gender once set stays. The one stored here is what AddCreationData sends.
void AnimalDataProvider::SetTempGender(AnimalGender gender) {
    if (Gender() != AnimalGender::None) return;
    Data().Gender = gender;
    ShowGender(gender);
}

// Changes only the look, not the data, so it can be repeated at each place the animal is held
// over. If several enclosures lie there, the last one decides.
void AnimalDataProvider::PreviewGender() {
    if (Gender() != AnimalGender::None) return;
    for (const GameEntityPointer& other :
         Owner->EntityManager().GetNonGroundEntitiesAt(Owner->Spatial->Anchor(), true)) {
        if (const auto* home = other->GetModule<EnclosureContainerModule>()) ShowGender(home->NextGender(*Owner));
    }
}

void AnimalDataProvider::UpdateData(const Json& record) {
    // Asked before the base class takes the record, as afterwards the animal may already count as
    // known.
    const bool hasJustArrived = !IsServerKnown();
    ResidentDataProvider::UpdateData(record);
    for (const auto& [need, action] : met) {
        // An entry counts as long as its action still exists. Expired ones stay in the map and are
        // passed over.
        if (!action.expired()) Data().*(need->Level) = 100;  // The back end doesn't know it yet.
    }
    ShowGender(Gender());
    HideMetNeeds();
    if (hasJustArrived) ShowNeedPins();
}

void AnimalDataProvider::ShowGender(AnimalGender gender) {
    // Whatever isn't female looks male, also an animal without a gender.
    if (Owner) Owner->SetLook(gender == AnimalGender::Female ? "female" : "male");
}

// The template of the grown animal, for a baby that of its parent. Falls back to its own if the
// factory has none for the parent. Relies on each baby having a ParentId.
const VOAnimalsTemplate& AnimalDataProvider::Species() const {
    if (!IsBaby()) return Template();
    const auto* animals = Service<IFactoryManager>()->GetFactory<AnimalFactory>();
    const auto parents = animals->Templates.GetTemplate(*Template().ParentId);
    if (parents) return *parents;
    return Template();
}

bool AnimalDataProvider::IsSameSpecies(const VOAnimalsTemplate& another) const {
    const VOAnimalsTemplate& one = Template();
    // True for the same animal and for a baby with its parent, whichever of the two is asked. An
    // absent ParentId equals no id, so grown animals don't match by accident.
    return one.AnimalId == another.AnimalId || one.ParentId == another.AnimalId || another.ParentId == one.AnimalId;
}

Cell AnimalDataProvider::SeenAt() const { return Owner->Spatial->Anchor() + Walked; }

void AnimalDataProvider::AddCreationData(PlayerAction& action) {
    ResidentDataProvider::AddCreationData(action);
    action.Data.emplace_back("gender", EnumName(Gender()));
}

// --- How it feels

// Only those that can be met now: whoever reads of them will want to.
bool AnimalDataProvider::HasUnmetNeeds() const {
    // Both limits must hold: if the threshold were 90, a level of 88 could be handled but wouldn't
    // count as unmet.
    constexpr float Content = 85;
    return std::ranges::any_of(AnimalNeed::All, [this](const AnimalNeed* need) {
        return Data().*(need->Level) < Content && MayHandleNeed(*need);
    });
}

float AnimalDataProvider::AverageNeed() const {
    // The mean of three levels as a share of one: 60, 90 and 30 make 180 / 300 = 0.6, which
    // GetMood calls Happy.
    return (Data().CurrentFood + Data().CurrentCare + Data().CurrentFun) / 300;
}

Happiness AnimalDataProvider::GetMood() const {
    const float average = AverageNeed();
    // The limits themselves belong to the lower mood: exactly 0.75 is Happy, exactly 0.25 is Sad.
    if (average > 0.75F) return Happiness::VeryHappy;
    if (average > 0.5F) return Happiness::Happy;
    return average > 0.25F ? Happiness::Neutral : Happiness::Sad;
}

float AnimalDataProvider::CurrentMoodFactor() const {
    // Read by the number of the mood, so the order must follow that of Happiness.
    static constexpr std::array Factors{0.1F, 0.5F, 1.0F, 2.0F};
    return Factors.at(static_cast<size_t>(GetMood()));
}

void AnimalDataProvider::AdvanceSimulation(const ParkState& state) {
    const Happiness before = GetMood();
    const auto modifier = static_cast<float>(state.Data().AnimalNeedModifier);
    for (const AnimalNeed* need : AnimalNeed::All) {
        float& level = Data().*(need->Level);
        // Stops at 0, the value at which pins and keeper jobs begin: a level of 3 with decay 2 and
        // modifier 2 would be -1 and becomes 0.
        level = std::max(0.0F, level - Template().*(need->Decay) * modifier);
    }
    ShowNeedPins();
    const Happiness mood = GetMood();
    // Told only when the average has crossed one of the limits in GetMood, not with each step.
    if (mood != before) Service<IMessageBus>()->Publish(MoodChanged(this, before, mood, Owner->Spatial->Anchor()));
}

void AnimalDataProvider::ShowNeedPins() {
    auto* pins = ModuleOf<PinModule>(Owner);
    if (!pins || !IsServerKnown()) return;
    for (const AnimalNeed* need : AnimalNeed::All) {
        // May run at every step, since ShowPin ignores a pin that is already visible.
        if (Data().*(need->Level) <= 0) pins->ShowPin(need->Pin);
    }
}

// Whoever has looked after it.
void AnimalDataProvider::HideMetNeeds() {
    auto* pins = ModuleOf<PinModule>(Owner);
    if (!pins) return;
    for (const AnimalNeed* need : AnimalNeed::All) {
        if (Data().*(need->Level) > 0) pins->HidePin(need->Pin);
    }
}

// --- Looking after it

// What the player has done meanwhile counts, too.
void AnimalDataProvider::TakeHelp(const VOAnimal& record) {
    for (const AnimalNeed* need : AnimalNeed::All) {
        // Help can only raise a level: a record with 20 doesn't undo the 100 that the player has
        // just reached here.
        Data().*(need->Level) = std::max(Data().*(need->Level), record.*(need->Level));
    }
    HideMetNeeds();
}

bool AnimalDataProvider::MayHandleNeed(const AnimalNeed& need, std::optional<float> threshold) const {
    if (!IsServerKnown()) return false;
    // A level equal to the threshold passes. Without one from the caller the game constant
    // decides.
    return Data().*(need.Level) <= (threshold ? *threshold : Const::GetNumber("animal_need_threshold"));
}

// The first object of that type in the enclosure, or -1 if there is no enclosure or no such
// object. HandleNeed sends the -1 on as it is.
int AnimalDataProvider::FindEnclosureObjectId(EnclosureObjectType type) const {
    const EnclosureContainerModule* home = Home();
    if (!home) return -1;
    for (const auto* object : home->GetContainedModules<EnclosureObjectDataProvider>()) {
        if (object->Template().Type == type) return object->Id();
    }
    return -1;
}

void AnimalDataProvider::HandleNeed(const AnimalNeed& need, int enclosureObjectId) {
    if (!MayHandleNeed(need)) return;
    const float before = std::exchange(Data().*(need.Level), 100.0F);
    // When the click came through PinModule, that hides the pin once more afterwards, finds it
    // gone and publishes nothing, so the effect given here is the one that counts.
    if (auto* pins = Owner->GetModule<PinModule>()) pins->HidePin(need.Pin, {{}, EffectType::AnimalPinEffect});
    // Keeps the need by reference, and met keeps its address, so it must be one of the lasting
    // AnimalNeed objects and no temporary.
    const auto undo = [this, &need, before] {
        // The level may have sunk again since: with 30 before, a present 80 goes back to 30, but a
        // present 10 stays.
        Data().*(need.Level) = std::min(before, Data().*(need.Level));
        ShowNeedPins();
    };
    const auto action = batches->LazyBatch.AddToMany(this, need.Action, Id(),
                                                     Json::Object({{"enclosure_object_id", enclosureObjectId}}), undo);
    // From now on UpdateData holds this level at 100 until the action is gone.
    met[&need] = action;
    PlaySound(DefaultSound());
    // Only what was missing earns experience: from level 20 it is 80.
    ShowExperience(need, 100 - before, action);
}

// A missing constant or one below 1 counts as 1, so it can't lessen the gain.
static float FactorOf(const char* constant) { return std::max(1.0F, Const::GetNumberOr(constant, 1)); }

static float BuffFactor() {
    const std::vector<VOBuff> buffs = Service<IUserManager>()->GetBuffs();
    const auto buff = std::ranges::find(buffs, "animal_xp", &VOBuff::Identifier);
    // A buff that has run out is still in the list, but counts as none.
    const bool lasts = buff != buffs.end() && buff->ExpireDelta() > 0;
    return lasts ? std::max(1.0F, buff->Factor) : 1;
}

// Now and then the animals in enclosures of a certain kind are worth more.
static float EventFactor(uint32_t enclosureTypes) {
    const VOMiniEvent* event = RunningMiniEvent(VOMiniEvent::EventTypeEnclosureXp, static_cast<float>(enclosureTypes));
    // Taken as it is, without the lower limit of 1 that the other factors have.
    return event ? event->Value2 : 1;
}

// As the back end counts it. A bonus of 1.2 makes a little more than 15 out of 12.5.
static int Whole(float experience) {
    constexpr float Inexact = 1e-4F;
    // Takes off a trifle before rounding up: 15.000001 gives 15, while 15.2 still gives 16.
    return static_cast<int>(std::ceil(experience - Inexact));
}

// Only what the player sees at once: the experience itself comes with the answer. What serves the need in the enclosure
// adds to it, and counts double while it has charges.
void AnimalDataProvider::ShowExperience(const AnimalNeed& need, float restored,
                                        const ExecutionBatch::Unanswered& action) {
    const float base = restored * Template().NeedXp * Const::GetNumber("xp_animal_need_faktor");
    float factor = FactorOf(need.FactorConstant) * BuffFactor();
    float charge = 1;
    if (const EnclosureContainerModule* home = Home()) {
        const auto* enclosure = EnclosureEntity()->GetModule<EnclosureDataProvider>();
        factor *= static_cast<float>(std::max(1, enclosure->Template().XpFactor));
        factor *= EventFactor(enclosure->Template().EnclosureTypes);
        auto objects = home->GetContainedModules<EnclosureObjectDataProvider>();
        std::ranges::sort(objects, {}, &EnclosureObjectDataProvider::Id);  // As the back end counts them.
        for (const auto* object : objects) {
            const int bonus = object->Template().*(need.Bonus);
            // Passed over before its charges are looked at: an object that serves another need
            // doubles nothing.
            if (bonus < 1) continue;
            // Stays at 2 for all later objects and for the animal itself, which is why the order
            // by id matters. With base 10 and factor 1, an uncharged bonus of 50 shows 5, a
            // charged 20 after it shows 4, and the animal 20.
            if (object->Data().Charges > 0) charge = 2;
            const float extra = base * factor * charge * static_cast<float>(bonus) / 100;
            ShowGain(object->Owner->Spatial->Anchor(), Whole(extra), action);
        }
        // Gets the bare base: neither the factors nor the charge apply to decorations.
        ShowDecorationBonus(need, base, action);
    }
    // Comes last because the charge is known only after the loop. Without an enclosure just the
    // constant and the buff raise it.
    ShowGain(Owner->Spatial->Anchor(), Whole(base * factor * charge), action);
}

// The best decorations count, so many bought with coins and so many with diamonds.
void AnimalDataProvider::ShowDecorationBonus(const AnimalNeed& need, float base,
                                             const ExecutionBatch::Unanswered& action) {
    auto decorations = Home()->GetContainedModules<EnclosureDecorationDataProvider>();
    std::erase_if(decorations, [&](const auto* each) { return each->Template().BonusType != need.Name; });
    // Best first, so that these use up the limits. Equal ones keep their order in the enclosure.
    std::ranges::stable_sort(decorations, std::greater(), [](const auto* each) { return each->Template().BonusXp; });
    std::map<Currency, int> left;
    for (const auto& [currency, constant] : {std::pair(Currency::Premium, "enclosure_decoration_limit_premium"),
                                             std::pair(Currency::Default, "enclosure_decoration_limit_default")}) {
        left[currency] = Const::GetWholeOr(constant, 0);
    }
    for (const auto* decoration : decorations) {
        const CardPointer card = decoration->Card();
        // Each currency has its own count. With a limit of 1 and bonuses of 30 and 20 for the same
        // currency, the 30 takes the place and the 20 finds 0 left. A currency without a limit
        // starts at 0 and adds nothing; a decoration without a card uses up no place.
        if (!card || left[card->Price.Kind]-- <= 0) continue;
        const float extra = base * static_cast<float>(decoration->Template().BonusXp) / 100;
        ShowGain(decoration->Owner->Spatial->Anchor(), Whole(extra), action);
    }
}

void AnimalDataProvider::ShowGain(Cell place, int amount, const ExecutionBatch::Unanswered& action) {
    ShowEffectMessage gain(this, EffectType::XpGainEffect, place, amount);
    // The action goes along because the amount is shown before the back end has answered.
    gain.Action = action;
    Service<IMessageBus>()->Publish(gain);
}

void AnimalDataProvider::CommitPinAction(const std::string& pin) {
    if (pin == DnaPin) return HandleDna(false);
    // A pin that belongs to no need is ignored.
    if (const AnimalNeed* need = AnimalNeed::OfPin(pin)) HandleNeed(*need, FindEnclosureObjectId(need->ServedBy));
}

void AnimalDataProvider::ActionDone(const ExecutionBatchResult& result) {
    ResidentDataProvider::ActionDone(result);
    if (result.Action == "dynamicPinClicked") return ReceiveDna(result.Data);
    // One answer may stand for several animals, so the statistic grows by their number: three in
    // the answer count three.
    const auto helped = static_cast<float>(result.Objects["animals"].Size());
    for (const AnimalNeed* need : AnimalNeed::All) {
        if (need->Action == result.Action) CountStatistic(need->Statistic, helped);
    }
}

// --- Samples for the laboratory

void AnimalDataProvider::HandleDna(bool byWorker) {
    const Json sample = Json::Object({{"id", Id()}, {"game_object_type", "animal"}, {"type", DnaPin}});
    // A refusal is only announced; the job and its pin don't return by themselves but through
    // SetDnaJob.
    const auto refused = [this](const auto&) { Service<IMessageBus>()->Publish(DynamicPinRefusedMessage(this, Id())); };
    batches->LazyBatch.Add(this, {.Name = "dynamicPinClicked",
                                  .Data = {{"instances", Json::List({sample})}},
                                  .Failed = refused,
                                  .ByItself = byWorker});
    // The effect belongs to the player's click; a worker takes the sample without one.
    SetDnaJob(false, byWorker ? EffectConfig{} : EffectConfig{{}, EffectType::AnimalPinEffect});
    Service<IMessageBus>()->Publish(DynamicPinClickedMessage(this, Id()));
}

void AnimalDataProvider::SetDnaJob(bool value, const EffectConfig& effect) {
    // Kept apart from the pin, so HasJob knows of the job even if the object has no pins.
    hasDnaJob = value;
    auto* pins = ModuleOf<PinModule>(Owner);
    if (pins) value ? pins->ShowPin(DnaPin) : pins->HidePin(DnaPin, effect);
}

void AnimalDataProvider::ReceiveDna(const Json& data) {
    const Json dna = data["dna"];
    if (!dna) return Logger::Log("** No dna-data was received.");
    // Only the first entry is read; HandleDna puts a single sample into its action.
    const std::string minutes = std::to_string(dna["pin_info"][0]["reduction_minute"].Whole());
    Service<IMessageBus>()->Publish(ShowScrollingMessageMessage(
        this, Loca::Get("pin_action_scrollingmessage_accelerate_dna", {{"minutes", minutes}}), Color{1, 1, 1, 1},
        Owner->Spatial->Anchor()));
    Service<IMessageBus>()->Publish(DnaSampleTakenMessage(this, dna["slots"]));
}

// --- Staff and friends

bool AnimalDataProvider::HasJob(JobType job) const {
    if (job == JobType::Dna) return hasDnaJob;
    // A keeper comes only at level 0, while a player may help as soon as the threshold of
    // MayHandleNeed allows it.
    return job == JobType::AnimalKeeping && Owner &&
           std::ranges::any_of(AnimalNeed::All, [this](const auto* need) { return Data().*(need->Level) <= 0; });
}

void AnimalDataProvider::DoJob(JobType job) {
    if (!HasJob(job)) return;
    if (job == JobType::Dna) return HandleDna(true);
    for (const AnimalNeed* need : {&AnimalNeed::Food, &AnimalNeed::Fun, &AnimalNeed::Care}) {
        // One need for each call, food before fun before care; the others wait for the next. Goes
        // the way of a click, so the serving object in the enclosure is found as well.
        if (Data().*(need->Level) <= 0) return CommitPinAction(need->Pin);
    }
}

std::vector<FriendTask> AnimalDataProvider::GetPotentialFriendJobs() {
    std::vector<FriendTask> tasks;
    for (const AnimalNeed* need : AnimalNeed::All) {
        // One task for each need, whatever its level; choosing is left to the caller. The callback
        // holds this animal by plain pointer, so the tasks must not outlive it.
        tasks.push_back(
            {need->Pin, GetEntity(), {{}, EffectType::AnimalPinEffect}, [this] { PlaySound(DefaultSound()); }});
    }
    return tasks;
}

}  // namespace Verantis::Pavilo
