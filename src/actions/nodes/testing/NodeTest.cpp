/*
 * Plays actions in a simulated battle and compares an actor's state before, during and after them.
 * Definitions collect as JSON texts until `Begin` turns them into assets, so they have to be
 * complete before its first call. A test then adds actors, queues an action on one of them and
 * advances frames of one fixed step each. Snapshots of an actor are maps from names to texts,
 * which makes any two of them comparable by set difference. Events and sent messages are collected
 * in lists that the registered callbacks keep alive.
 */
#include "actions/nodes/testing/NodeTest.h"

#include "actions/runner/InterruptComponent.h"
#include "battle/GameLayers.h"
#include "battle/actors/animation/AnimatorComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/ai/AgentComponent.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/movement/LocalControlComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "battle/movement/input/InputStateComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "core/events/MassEventManager.h"
#include "ecs/framework/IdComponent.h"
#include "engine/base/Error.h"
#include "engine/time/Time.h"
#include "net/GServerNetManager.h"
#include "net/NetFunctions.h"
#include "net/NetManager.h"

namespace Quillory {

using namespace PbProtocol;

NodeTest::NodeTest() {
    // With the fixed step and the longest frame both at 1/15 s, a frame has no room for a second
    // fixed step.
    Time::SetFixedDeltaTime(1.0f / kStepsPerSecond);
    Time::SetMaximumDeltaTime(1.0f / kStepsPerSecond);
}

int32_t NodeTest::Define(const std::string& root, const std::string& editorData, const std::string& configData) {
    // Counts up from 1000. An ID given to `DefineAs` is not reserved here, so one in this range
    // would be overwritten when the counter reaches it.
    return DefineAs(mNextAction++, root, editorData, configData);
}

int32_t NodeTest::DefineAs(int32_t actionId, const std::string& root, const std::string& editorData,
                           const std::string& configData) {
    const std::string id = std::to_string(actionId);
    // The first text is the action's entry in the config list, the second its tree template. The
    // comma depends on `editorData`: with ID 1000 and `"a": 1` the result is `{"actionId": 1000,
    // "a": 1}`, and with nothing it is `{"actionId": 1000}`. An empty `root` leaves the second
    // text empty, and `Begin` then adds no template.
    mActions[actionId] = {
        R"({"actionPath": "Data/Action/Action_)" + id + R"(", "actionConfigData": {)" + configData +
            R"(}, "actionEditorData": {"actionId": )" + id + (editorData.empty() ? "" : ", ") + editorData + "}}",
        root.empty() ? ""
                     : R"({"name": "Action_)" + id +
                           R"(", "components": [{"class": "Blackboard"}, {"class": "TreeOwner", "graph": {"root": )" +
                           root + "}}]}"};
    return actionId;
}

void NodeTest::Begin() {
    // An existing battle means that the assets and managers are already set up. Actions defined
    // after that don't reach the config.
    if (!battle) {
        std::string list;
        content.Bundle("actions.vessand");
        for (const auto& [id, texts] : mActions) {
            // Puts a comma before each entry except the first, since JSON allows none at the end
            // of a list.
            list += (list.empty() ? "" : ",") + texts.first;
            if (!texts.second.empty())
                content.Add("Data/Action/Action_" + std::to_string(id), "template", texts.second);
        }
        content.Add("Data/Action_Config", "data", R"({"actionDataCfgList": [)" + list + "]}");
        content.Add("Data/WeaponRecoilCurves_Config", "data", "{}");
        content.Add(InputComponent::_prefabTPCRelativePath, "template", R"({"name": "Stick"})");
        InitConstants();
        StartManagers();
        MassEventManager::GetInstance().InitObjectPool(100, 128);
        TurnServer(true);
    }
    StartBattle();
}

GameEntity& NodeTest::AddActor(int32_t index, ActorKind who, const Vector3& position) {
    // Stops with this message if no battle has been started.
    GameEntity& actor = need(battle, "battle: Begin comes first").world().CreateEntity(index);
    actor.GetComponent<IdComponent>()->Id = index;
    // The code below uses the transform, body and data components without checking for null, so
    // they must stay in this list.
    actor.AddComponent(std::vector{IndexOf<ActionV2Component>, IndexOf<InterruptComponent>, IndexOf<BuffComponent>,
                                   IndexOf<SkillComponent>, IndexOf<StateComponent>, IndexOf<TagCanBeHurtComponent>,
                                   IndexOf<TagRoleTypeComponent>, IndexOf<TransformComponent>,
                                   IndexOf<VelocityComponent>, IndexOf<RigibodyComponent>, IndexOf<ActorDataComponent>,
                                   IndexOf<WeaponComponent>, IndexOf<InitialWeaponComponent>,
                                   IndexOf<SpecilContainerComponent>});
    SceneObject& model = SceneObject::Create("Actor");
    model.SetLayer(BattleLayers()._player_NoCollision);
    actor.transformComponent()->SetTransform(model);
    actor.transformComponent()->SetPosition(position);
    RigibodyComponent& body = *actor.rigibodyComponent();
    body.collider = &model.AddComponent<CapsuleCollider>();
    // Half of the height of 1.8 is 0.9, so the capsule reaches from 0 to 1.8 above the actor's
    // position, which is therefore at its feet.
    body.collider->SetCenter({0, 0.9f, 0});
    body.collider->SetHeight(1.8f);
    body.rigidbody = &model.AddComponent<Rigidbody>();
    body.SetKinematic(true);

    ActorDataComponent& data = *actor.actorDataComponent();
    data.actorType = EActorType_Role;
    // `Remote` and `Bot` share camp 1, which makes them opponents of the local player but not of
    // each other.
    data.Camp = who == ActorKind::Local ? 2 : 1;
    data.IsEnemy = who != ActorKind::Local;
    // Each entry holds the type, the current value and the maximum. Speed and jump force are in
    // ten-thousandths: 50'000 is 5 m/s and 1'000'000 is 100. Health is not scaled.
    for (const auto& [type, now, most] : {std::tuple{PROPERTY_DATA_TYPE_HP, 100, 100},
                                          {PROPERTY_DATA_TYPE_SPEED, 50'000, 80'000},
                                          {PROPERTY_DATA_TYPE_JUMP, 1'000'000, 1'000'000}}) {
        data.UpdateMaxProperty(type, most);
        data.UpdateNowProperty(type, now);
    }
    if (who != ActorKind::Remote) actor.AddComponent<LocalControlComponent>();
    if (who == ActorKind::Bot) actor.AddComponent<AgentComponent>()->agent = &model.AddComponent<NavMeshAgent>();
    if (who == ActorKind::Local) {
        // The latest local actor becomes the battle's local player, replacing any earlier one.
        battle->localPlayer = &actor;
        battle->localPlayerId = index;
        actor.AddComponent<InputComponent>();
        actor.AddComponent<InputStateComponent>();
    }
    return actor;
}

void NodeTest::Step(int count) {
    RunFrames(count, Time::FixedDeltaTime());
}

void NodeTest::Start(GameEntity& actor, int32_t actionId, const std::function<void(ActionRequestData&)>& fill) {
    ActionCommandV2& command = actor.actionV2Component()->Add(actionId);
    // The request has to be filled in before the step, because that step starts the action.
    if (fill) fill(command.actionRequestData);
    Step();
}

int32_t NodeTest::Running(const GameEntity& actor, int32_t actionId) {
    return actor.actionV2Component()->GetSameActionIdRuningCount(actionId);
}

// Values of components that the actor lacks are left out of the result rather than noted as empty.
NodeTest::ActorState NodeTest::Observe(const GameEntity& actor) const {
    ActorState state;
    // The unary plus promotes `bool` and small integers to `int`, so they are all written as
    // numbers: true becomes 1.
    const auto note = [&](const char* name, auto value) { state[name] = Format("{0}", +value); };
    const auto noteVector = [&](const char* name, const Vector3& value) {
        // Adding 0 turns -0 into +0. Otherwise two equal vectors could differ as texts.
        state[name] = Format("{0} {1} {2}", value.x + 0.0f, value.y + 0.0f, value.z + 0.0f);
    };
    if (const auto* states = actor.stateComponent()) note("states", static_cast<uint32_t>(states->GetState()));
    if (const auto* data = actor.actorDataComponent()) note("speed", data->GetNowFloat(PROPERTY_DATA_TYPE_SPEED));
    if (const auto* weapon = actor.weaponComponent()) note("weapon", weapon->enable);
    if (const auto* animator = actor.animatorComponent()) note("flinches", animator->bHurt);
    if (const auto* input = actor.inputComponent()) note("move type", input->MoveType);
    if (const auto* control = actor.localControlComponent()) {
        note("moveable", control->Moveable);
        note("controllable", control->Controllable);
    }
    if (const auto* velocity = actor.velocityComponent()) {
        noteVector("add velocity", velocity->Add_velocity());
        noteVector("skill velocity", velocity->Skill_velocity());
    }
    if (const auto* body = actor.rigibodyComponent()) {
        note("gravity", body->IsGravity());
        if (body->GetCollider()) note("radius", body->GetCollider()->Radius());
    }
    if (const auto* skills = actor.skillComponent()) {
        note("weapon skill locked", skills->IsSkillLock(ESkillSlotType_Weapon));
        note("expendable skill locked", skills->IsSkillLock(ESkillSlotType_Expendable));
    }
    if (const auto* interrupts = actor.interruptComponent()) {
        // Only the total is noted, so an interrupt that moves from one dictionary to the other
        // doesn't show up as a change.
        note("interrupts", interrupts->GetInterruptActionDic().size() + interrupts->GetInterruptSkillDic().size());
    }
    if (const auto* bot = actor.agentComponent()) {
        note("thinks", !bot->isDisableAILogic);
        if (bot->agent) note("walks", !bot->agent->isStopped && bot->agent->updatePosition);
    }
    // These come last, so an extra observer replaces a built-in value of the same name.
    for (const auto& [name, read] : extraObservers) state[name] = read(actor);
    return state;
}

NodeTest::ActorState NodeTest::Changes(const ActorState& before, const ActorState& after) {
    ActorState changes;
    // Compares pairs of name and value, which both maps keep sorted as the algorithm requires. If
    // "moveable" goes from 1 to 0, the result holds "moveable" with 0. A name that exists only in
    // `before` is not reported.
    std::ranges::set_difference(after, before, std::inserter(changes, changes.end()));
    return changes;
}

void NodeTest::ExpectChangesUntilEnd(int32_t actionId, ActorKind who, const ActorState& changes,
                                     const ActorState& lasting) {
    for (const std::string_view end : {"its end", "a forced stop", "the actor's destruction"}) {
        SCOPED_TRACE(Format("{0}\nto {1}", mActions[actionId].second, end));
        GameEntity& actor = NewActor(mNextActor++, who);
        const TransformComponent& transform = *actor.transformComponent();
        // A model that was loaded from a path returns to the pool when its actor is destroyed. Any other model must be
        // destroyed separately at the end of this loop.
        const Ref<SceneObject> model = transform.Path().empty() ? &transform.GetRoot()->Object() : nullptr;
        // Whatever the actor's first step alters is thus part of `before` and isn't mistaken for
        // an effect of the action.
        Step();
        const ActorState before = Observe(actor);
        Start(actor, actionId);
        EXPECT_EQ(Running(actor, actionId), 1);
        EXPECT_EQ(Changes(before, Observe(actor)), changes);
        if (end != "the actor's destruction") {
            if (end == "a forced stop") actor.actionV2Component()->RemoveAction(actionId, EInterruptType_Force);
            // Waits for at most 300 steps, which is 20 s, so an action that never ends fails the
            // next check instead of hanging the test. If the action is already gone, no step is
            // run.
            for (int step = 0; step < 300 && Running(actor, actionId) > 0; ++step) Step();
            EXPECT_EQ(Running(actor, actionId), 0);
            EXPECT_EQ(Changes(before, Observe(actor)), lasting);
        }
        // In the third pass the action is still running here, so its nodes have to end without
        // their actor. The step below lets the destruction take effect before the next pass.
        actor.Destroy();
        if (model) model->Destroy();
        Step();
    }
}

// The callback shares ownership of the list, so the returned reference stays valid as long as the
// listener is registered. An event without parameters adds a default `EvtParam`, which keeps the
// list's size equal to the number of events.
std::vector<EvtParam>& NodeTest::Watch(int32_t event) {
    auto list = std::make_shared<std::vector<EvtParam>>();
    Manager::Get<EventManager>()->AddListen(
        event, {this, [list](const Event& heard) { list->push_back(heard.evtParam ? *heard.evtParam : EvtParam()); }});
    return *list;
}

void NodeTest::OnServer(int32_t messageId, const MessageType& type, std::function<void(const AnyMessage&)> callback) {
    // The wrapper drops the service type, so the callback can't tell which service a message was
    // meant for.
    GServerNetManager::Instance().RegisterMsg_Server(
        messageId, [callback = std::move(callback)](EServiceType, const AnyMessage& message) { callback(message); },
        type);
}

void NodeTest::Deliver(int32_t messageId, AnyMessage message) {
    // Passes the message straight to the client's manager as one of the battle service.
    NetManager::Instance().Deliver(messageId, message, BattleService);
}

}  // namespace Quillory
