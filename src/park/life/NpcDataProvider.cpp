/*
 * Runs the park's characters from card to trick. Spawn takes a card and queues "addNpc"; when the
 * answer comes, ActionDone has the entity made and puts it into the player's own park. From then
 * on game ticks and clicks write into Animation, and the behaviour turns it into a job when it
 * next fills its queue. A used character waits for the back end's answer, which brings its rewards
 * and its next cooldown.
 */
#include "park/life/NpcDataProvider.h"

#include "backend/ILevel.h"
#include "cards/ICardManager.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/SoundManager.h"
#include "engine/app/Application.h"
#include "engine/data/Random.h"
#include "park/definitions/GameEntityFactory.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/CameraMessages.h"
#include "park/model/EffectMessages.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/objects/ObjectRewards.h"
#include "park/view/InputManager.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

static const Offer<NpcManager> offerNpcManager;

// --- One of them

NpcDataProvider::NpcDataProvider(const std::shared_ptr<VONpcTemplate>& objectTemplate,
                                 const std::shared_ptr<VONpc>& data, ExecutionBatchManager* batches)
    : KindDataProvider(GameEntityType::Npcs, objectTemplate, data, batches) {
    Service<IMessageBus>()->Subscribe<GameTickMessage>(this, &NpcDataProvider::OnGameTick);
}

std::string NpcDataProvider::GetName() const { return Loca::Get("npc_" + Template().Skin() + "_name"); }

bool NpcDataProvider::MayBeUsed() const {
    const bool rested = !Data().CooldownTime || Data().CooldownTime->Passed();
    // Create adds the PinModule in the player's own park alone, so this last test also keeps
    // characters in a friend's park from being used. Owner is tested before it is asked for the
    // module.
    return rested && !waiting && IsServerKnown() && Owner && Owner->HasModule<PinModule>();
}

void NpcDataProvider::CheckCooldown() {
    if (MayBeUsed()) Owner->GetModule<PinModule>()->ShowPin(PinBase::NpcStar);
}

void NpcDataProvider::OnGameTick() {
    constexpr float ChanceOfARest = 0.1F;
    CheckCooldown();
    // Fills only an empty slot, so a "special" that Use has just set is not replaced by "idle".
    if (Animation.empty() && GameRandom().Fraction() < ChanceOfARest) Animation = "idle";
}

void NpcDataProvider::Use() {
    if (!MayBeUsed()) return;
    // Set after the check above, which would fail otherwise. Until one of the two callbacks clears
    // it, further clicks do nothing.
    waiting = true;
    Animation = "special";
    Service<ISoundManager>()->PlaySound(Template().Skin() + "_sound");
    Owner->GetModule<PinModule>()->HidePin(PinBase::NpcStar);
    Queue({"useNpc",
           {{"id", Id()}},
           [this](const ExecutionBatchResult& result) { ReceiveUse(result); },
           [this](const auto&) {
               // Cleared before CheckCooldown, because MayBeUsed is false while it is set and the
               // star would stay hidden.
               waiting = false;
               CheckCooldown();
           }});
}

void NpcDataProvider::ReceiveUse(const ExecutionBatchResult& result) {
    waiting = false;
    // Without an Npc in the answer the old cooldown stays, and the next tick may show the star
    // again.
    if (result.Npc) Data().CooldownTime = result.Npc->CooldownTime;
    ShowRewards(*this, result.Rewards, Owner->Spatial->Anchor());
}

std::vector<ContextMenuButtonConfig> NpcDataProvider::GetButtonConfig() {
    const double rest = Data().CooldownTime ? Data().CooldownTime->Remaining() : 0;
    return {{.Icon = ContextMenuIcons::Star,
             .ClickDelegate = [this](auto&) { Use(); },
             .Enabled = MayBeUsed(),
             .ToolTip = rest > 0 ? Loca::Get("tt_context_menu_npc_rest", {{"time", DateUtils::TimeSpanString(rest)}})
                                 : Loca::Get("tt_context_menu_npc_use")}};
}

std::vector<ContextMenuBaseButtonConfig> NpcDataProvider::GetBaseButtonConfigs() {
    using enum ContextMenuBaseButtonConfig::BaseButtonType;
    return {{.Type = Remove, .ToolTip = "tt_context_menu_encobject_inventory"},
            {.Type = Move, .Hide = true},
            {.Type = Flip, .Hide = true}};
}

void NpcBehaviour::FillQueue(JobQueue& jobs, GameEntity& owner, float seconds) {
    // Taking the name empties the slot, so each request plays once, and the next call strolls on
    // unless a new one has come.
    const std::string animation = provider ? std::exchange(provider->Animation, "") : "";
    if (animation.empty()) return StrollBehaviour::FillQueue(jobs, owner, seconds);
    jobs.push_back(std::make_shared<SpecialAnimationJob>(animation));
}

// --- Making them

GameEntityPointer NpcFactory::CreateNewEntityByTemplateId(int templateId) {
    return Create(Existing(Templates.GetTemplate(templateId), "template id", templateId), std::make_shared<VONpc>());
}
GameEntityPointer NpcFactory::CreateNewEntityFromCard(int cardId) {
    return Create(Existing(Templates.GetTemplateByCardID(cardId), "cardid", cardId), std::make_shared<VONpc>());
}
GameEntityPointer NpcFactory::CreateEntity(const std::shared_ptr<VOParkObject>& data) {
    const int templateId = data->TemplateId();
    return Create(Existing(Templates.GetTemplate(templateId), "template id", templateId),
                  std::dynamic_pointer_cast<VONpc>(data));
}

GameEntityPointer NpcFactory::Create(const std::shared_ptr<VONpcTemplate>& kind,
                                     const std::shared_ptr<VONpc>& data) const {
    const GameObjectDefinitionPointer definition = Definitions.GetDefinition(kind->Skin());
    // Tested before an entity is made. ActionDone expects this null and then adds nothing.
    if (!definition) return nullptr;
    IInstanceManager& parks = Need(services.Instances);
    const bool isOwn = parks.BuildsOwnPark();
    GameEntityPointer entity = GameEntityFactory::Create("npc_" + kind->Skin(), RenderLayer::Agent);
    entity->AddModule(definition);
    // Goes in before the provider, so that OnOwnerSet can already find it and show the star.
    if (isOwn) entity->AddModule<PinModule>(services.Bus, Vector2(), PinBase::NpcStar);
    auto& provider = entity->AddModule<NpcDataProvider>(kind, data, services.Batches);
    // When it is not built for the own park, a friend's park has to be there, since the pointer is
    // followed untested.
    PathNetwork& paths = *(isOwn ? parks.Own() : *parks.Friend()).PathNetwork;
    entity->AddModule<AgentModule>(
        std::vector<std::shared_ptr<IAgentBehaviour>>{std::make_shared<NpcBehaviour>(paths, provider)});
    entity->Spatial->MoveTo(PathNetwork::Gate);
    return entity;
}

// --- The manager

// The card is gone at once, and comes back when the back end refuses.
void NpcManager::Spawn(const CardPointer& card) {
    if (card->Count() < 1) return;
    // Taken before the answer, so a quick second call already meets the lower count and can't
    // spend the same card twice.
    Service<ICardManager>()->AddCard(*card, -1);
    spawnedAt = RealTime();
    const auto undo = [card](const ExecutionBatchResult& result) {
        if (!result.Card) Service<ICardManager>()->AddCard(*card, 1);
    };
    batches->ImmediateBatch.Add(this, {"addNpc", {{"card_id", card->Id}}, {}, undo});
}

void NpcManager::ActionDone(const ExecutionBatchResult& result) {
    if (result.Action != "addNpc" || !result.Npc) return;
    // Has to live while CreateEntity runs: NpcFactory::Create asks BuildsOwnPark for the pin and
    // the paths.
    const MakesForOwnPark ownPark;
    const GameEntityPointer character = Service<IFactoryManager>()->CreateEntity(result.Npc);
    if (!character) return;
    const Service<IInstanceManager> parks;
    parks->Own().EntityManager->AddEntity(character);
    if (!parks->IsOwn()) return;
    // Both times are on the same clock. With a spawn at 100, a view held at 103 leaves the camera
    // alone, and one held at 95 lets it glide to the gate.
    const bool hasGoneOn = Service<InputManager>()->ViewHeldAt > spawnedAt || Navigator::IsWindowOpen();
    if (!hasGoneOn) bus->Publish(GlideMessage(this, PathNetwork::Gate));  // The player is expecting it.
    constexpr double Glide = 0.5;
    const int experience = result.GrantedXp ? result.GrantedXp->XpGranted : 0;
    if (experience == 0) return;
    // Waits as long as the glide is meant to take, so that the effect appears when the gate is in
    // view.
    Start(RunAfter(Seconds(Glide), [this, experience] {
        bus->Publish(ShowEffectMessage(this, EffectType::XpGainEffect, PathNetwork::Gate, experience));
    }));
}

}  // namespace Verantis::Pavilo
