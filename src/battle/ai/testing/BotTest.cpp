/*
 * Sets up a battle in which bots can be tested. Table rows, behaviour trees and boxes are
 * collected first; `Open` then bakes the boxes into a navigation mesh and enters the battle.
 * Actors are added by sending a record and stepping once, whereas items are put into the world
 * directly. Single nodes can be tested in a tree of their own, which shares the blackboard of an
 * existing bot.
 */
#include "battle/ai/testing/BotTest.h"

#include "battle/AISwitchComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/TransformComponent.h"
#include "core/events/RaiseEvent.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/navigation/NavigationBake.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"
#include "engine/time/Time.h"

namespace Quillory {

using namespace PbProtocol;

BotTest::BotTest() {
    actorRows.infos[0].templateId = 0;
    actorRows.infos[0].lock_x_axis = true;
    // This must remain the first call of `AddRow`, because `kIdle` relies on the row getting the
    // ID 1.
    AddRow(R"({"class": "CheckBeAttack"})");
    // The box reaches from y = -1 to y = 0, so actors at height 0 stand on its top.
    AddBox({0, -0.5f, 0}, {80, 1, 80});
}

int32_t BotTest::AddRow(const std::string& root) {
    // Taken before the row is added, so the IDs count up from 1. The same number goes into
    // `btroot` and into the name of the tree's content, which ties the two together.
    const auto id = static_cast<int32_t>(botRows.infos.size()) + 1;
    AIInfosData& row = botRows.infos.Add() = {.tblId = id, .btroot = id, .fireInTheHole = 10, .keepDistance = 10};
    for (const int32_t angle : {0, 90, -90, 180}) row.pathPointAngle.Make().vector3_list.Add() = {.x = angle};
    row.pathPointDistance.Make().vector3_list.Add() = {.x = 100, .y = 5, .z = 1};
    // `root` is pasted in as it is, so it must be a complete JSON object.
    content.Add(Format("Data/Json/AI2_{0}", id), "tree", R"({"repeat": true, "root": )" + root + "}");
    return id;
}

void BotTest::AddBox(const Vector3& centre, const Vector3& size) {
    SceneObject& box = SceneObject::Create("Box");
    box.SetLayer(Layers::NameToLayer("Ground"));
    box.AddComponent<BoxCollider>().SetBox(centre, size);
}

void BotTest::Open(int32_t mode) {
    // Skipped if there is a battle already: calling `Open` again changes the mode, but doesn't
    // bake boxes that were added in the meantime.
    if (!battle) {
        AddTable(botRows);
        auto& mesh = SceneObject::Create("Navigation").AddComponent<NavigationBake>();
        mesh.cellSize = 0.4f;
        mesh.agentRadius = 0.5f;
        mesh.Bake();
    }
    Enter(mode);
    // The switch belongs to an entity of the battle, so it can only be set after `Enter`.
    battle->aIModule().GetSingleEntity().aiSwtichComponent()->Switch = true;
}

ActorInfo BotTest::BotRecord(const NewBot& bot) const {
    // Records hold positions as whole hundredths of a metre. Rounding picks the nearest one: 1.236
    // m becomes 124, where a plain cast would give 123.
    const auto hundredths = [](float metres) { return static_cast<int32_t>(std::lround(metres * 100)); };
    ActorInfo info = Record(bot.index, kHero, bot.camp);
    info.actorBaseData.Make().agentId = bot.row;
    info.agentData.Make() = {.controlId = kPlayerId, .controllerIsAI = true};
    info.posData.Make().pos.Make() = {
        .x = hundredths(bot.position.x), .y = hundredths(bot.position.y), .z = hundredths(bot.position.z)};
    info.propertyData.Add() = {.propertyType = PROPERTY_DATA_TYPE_SPEED, .now = 5000, .maxValue = 5000};
    return info;
}

GameEntity& BotTest::Add(const ActorInfo& record) {
    // The record takes the same way as a message from the server. Only after the step can the
    // actor be found.
    Send({record});
    Step();
    GameEntity& actor = need(Find(record.index), "new actor");
    // Don't wait for the ground check to set this: an actor without any state isn't considered an enemy.
    actor.stateComponent()->AddState(State::OnGrounded);
    return actor;
}

GameEntity& BotTest::AddBot(const NewBot& bot) {
    return Add(BotRecord(bot));
}

GameEntity& BotTest::AddActorWithoutAI(const NewActor& newActor) {
    ActorInfo record =
        BotRecord({.index = newActor.index, .row = 0, .camp = newActor.camp, .position = newActor.position});
    // Without the agent data, nothing marks the actor as controlled by AI. The row 0 above is just
    // a filler, since the IDs of bot rows start at 1.
    record.agentData = {};
    return Add(record);
}

GameEntity& BotTest::AddItem(const NewItem& newItem) {
    // Static because the item's component keeps a pointer to the row, which must outlive this
    // call. All items share it.
    static const ActorInfosData row{.actor_type = EActorType_SceneItem};
    GameEntity& item = battle->world().CreateEntity(newItem.index);
    // No message creates the item, so its components are listed here. They must exist before the
    // lines below access them.
    item.AddComponent(std::vector{IndexOf<TransformComponent>, IndexOf<ActionV2Component>, IndexOf<StateComponent>,
                                  IndexOf<TagSceneItemTypeComponent>, IndexOf<ActorDataComponent>});
    item.transformComponent()->SetTransform(SceneObject::Create("Item"));
    item.transformComponent()->SetPosition(newItem.position);
    item.actorDataComponent()->actorTblId = newItem.row;
    item.actorDataComponent()->profileData = &row;
    return item;
}

void BotTest::Hurt(const Hit& hit) {
    RaiseEvent(Quillory_ECS_UI_DamageInfo, [&](EvtParam& param) {
        param.iParam = hit.attacker;
        param.iParam2 = hit.victim;
        param.iParam4 = hit.damage;
    });
}

bool BotTest::StepUntil(const std::function<bool()>& test, float seconds) {
    // The test runs before the first step and again after the last one. A condition that already
    // holds costs no step, and one that is met just as the time runs out still counts.
    for (const double end = Time::Now() + seconds; !test(); Step()) {
        if (Time::Now() > end) return false;
    }
    return true;
}

TreeOwner& BotTest::Probe(const GameEntity& bot, const std::string& node) {
    const auto made =
        ObjectTemplate::Parse(R"({"TreeOwner": {"graph": {"repeat": true, "root": )" + node + "}}}", "probe");
    TreeOwner& owner = *need(made.get(), "probe").Instantiate().GetComponent<TreeOwner>();
    // The blackboard has to be in place before the tree starts, so that the node sees the bot's
    // values from the beginning.
    owner.SetBlackboard(&BoardOf(bot));
    owner.StartTree();
    return owner;
}

bool BotTest::Succeeds(TreeOwner& probe) {
    // Ticks exactly once. A node that is still running afterwards counts as not successful.
    probe.Tick();
    return probe.RootStatus() == NodeStatus::Success;
}

}  // namespace Quillory
