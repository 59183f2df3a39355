#include "actions/config/ActionConfigManager.h"
#include "actions/config/EntryForLevel.h"
#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/items/SummonNodeAttribute.h"
#include "actions/runner/ActionV2CachePool.h"
#include "actions/tree/TreeOwner.h"
#include "battle/BattleWorld.h"
#include "battle/movement/TransformComponent.h"
#include "battle/server/ActorBaseDataComponent.h"
#include "battle/server/ActorDataComponent.h"
#include "battle/server/GameServerUtil.h"
#include "battle/server/SceneDataComponent.h"
#include "engine/base/Debug.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory::LocalServer::GameServerUtil {

using namespace PbProtocol;

namespace {

/// If a skill summons something, it is always this item. The item ID in the skill's `SummonNode` is ignored.
constexpr int32_t kSkillSummonItem = 100;

/// What the server has to do for an action.
struct ServerTasks {
    std::optional<SummonNodeAttribute> summon;
    bool picksUp = false;
};

const ActionNodeBase* GetActionNodeByActionType(const BehaviourTree& tree, EActionNodeType type) {
    for (const ActionNodeBase* node : ActionNodesOf(tree)) {
        if (node->actionType == type && dynamic_cast<const ActionDefaultActionV2*>(node)) return node;
    }
    return nullptr;
}

/// Searches the action's behaviour tree for nodes that concern the server. The tree isn't executed: it is only taken
/// from its pool to be read, and then returned.
ServerTasks TasksOf(const ActionDataConfig& action) {
    ServerTasks tasks;
    ActionV2CachePool& cache = ActionV2CachePool::Instance();
    SceneObject* object = cache.GetActionBTGobj(action);
    if (!object) return tasks;
    if (auto* owner = object->GetComponent<TreeOwner>()) {
        const ActionNodeBase* node = GetActionNodeByActionType(owner->Tree(), EActionNodeType_SummonNode);
        if (const auto* record = node ? node->AttributeAs<SummonNodeAttribute>() : nullptr) tasks.summon = *record;
        tasks.picksUp = GetActionNodeByActionType(owner->Tree(), EActionNodeType_PickUpNode) != nullptr;
    }
    cache.DeallocatedActionBTGobj(action.actionEditorData.actionId, *object);
    return tasks;
}

/// Requests contain each angle increased by 1, in hundredths.
float UnpackAngle(int32_t value) {
    return static_cast<float>(value) / 100 - 1;
}

/// Places a summoned actor as the request says or, if it says nothing, `distance` metres in front of the player.
void PlaceSummoned(ActorBaseDataComponent& base, const C2BattleActionReq& request, float distance) {
    const auto* data = request.actionData.Get();
    const svector3* dir = data && (request.dataMask & ActionMask::Direction) ? data->dir.Get() : nullptr;
    const svector3* pos = data && (request.dataMask & ActionMask::Position) ? data->pos.Get() : nullptr;
    if (dir) base.setQuaternion(Quaternion::Euler(UnpackAngle(dir->x), UnpackAngle(dir->y), UnpackAngle(dir->z)));
    // Like `base.pos`, the position in the request is in centimetres.
    if (pos) base.pos = *pos;
    if (dir || pos) return;

    const GameEntity* player = LocalPlayer();
    const TransformComponent* transform = player ? player->transformComponent() : nullptr;
    if (!transform || !transform->GetRoot()) return;
    base.SetPos(transform->GetPosition() + transform->GetForward() * distance);
    base.setQuaternion(transform->GetRotation());
}

/// If a skill summons something, the item and its lifetime don't come from the skill's `SummonNode`.
void ApplySkillSettings(SummonNodeAttribute& summon, const ActionDataConfig& action, int32_t weaponLevel) {
    const int32_t* duration = EntryForLevel(action.actionConfigData.skillDurationTime, weaponLevel);
    summon.actorID = kSkillSummonItem;
    summon.duringTime = duration ? static_cast<float>(*duration) * 0.001f : 0;
}

/// Sends a summoned actor to the client, and starts its first action, which is `templateId`.
void AnnounceSummoned(const ServerEntity& actor, bool isAction) {
    auto appear = ProtoFactory::Get<C2BattleActionReq>();
    appear->actorIndex = static_cast<int32_t>(actor.Index());
    appear->actionTblId = actor.actorBaseDataComponent()->actorInfosData->templateId;
    appear->isAction = isAction;
    SendActor(actor);
    Send(MSGID_BATTLE2C_ACTION_NOTIFY, std::move(appear));
}

/// Creates the actor or item that an action summons, and starts its first action. `summon` contains the settings of the
/// action's `SummonNode`.
void Summon(const ServerEntity& summoner, SummonNodeAttribute summon, const ActionDataConfig& action,
            const C2BattleActionReq& request) {
    if (summon.summonType == EbuffAddType_Skill)
        ApplySkillSettings(summon, action, summoner.actorDataComponent()->weaponLevel);
    const bool hasOwnCamp = summon.camp >= 1;
    const ServerEntity* actor =
        CreateActor({.itemId = summon.actorID,
                     .weaponSkinId = summon.weaponItemID,
                     .index = GetIndex(),
                     .id = GetId(),
                     .camp = hasOwnCamp ? summon.camp : summoner.actorBaseDataComponent()->camp});
    if (!actor) return;
    if (summon.duringTime > 0) actor->actorDataComponent()->lifeTime = Time::Now() + summon.duringTime;
    PlaceSummoned(*actor->actorBaseDataComponent(), request, summon.distance);
    AnnounceSummoned(*actor, request.isAction);
}

/// Adds the item to the player's score, and removes it from the battle.
void PickUp(ServerEntity& picker, int32_t itemIndex) {
    const ActorRef item(World().FindActor(itemIndex));
    auto count = ProtoFactory::Get<Battle2CDropEntityNotify>();
    DropEntityInfo& carried = count->dropEntityList.Add();
    carried.index = static_cast<int32_t>(picker.Index());
    int32_t& score = picker.actorDataComponent()->score;
    score += World().Scene().PointsFor(ESceneScoreType_PickItem);
    // Despite its name, `entity` contains the number of items that the actor now carries, which is its score.
    carried.entity.push_back(score);
    SearilizeCampInfo();
    Send(MSGID_BATTLE2C_DROPENTITY_CHANGE_NOTIFY, std::move(count));

    // The messages above may have ended the battle. If not, tell the client to remove the item; `AutoSystem` removes it
    // here.
    if (!item) return;
    item->actorDataComponent()->Status = EActorStatus_Destroy;
    SendActor(*item);
}

}  // namespace

void OnAction(const C2BattleActionReq& request) {
    const ActionDataConfig* action = ActionConfigManager::sharedInstance().FindActionDataConfig(request.actionTblId);
    if (!action) return Debug::LogWarning("Local server: the action {0} is unknown", request.actionTblId);
    const ServerTasks tasks = TasksOf(*action);
    const ActorRef actor(World().FindActor(request.actorIndex));
    if (actor && tasks.summon) Summon(*actor, *tasks.summon, *action, request);
    if (!actor || !tasks.picksUp) return;
    if (request.actionData && !request.actionData->target.empty()) PickUp(*actor, request.actionData->target[0].index);
    if (actor) CheckGameFinish(*actor);
}

}  // namespace Quillory::LocalServer::GameServerUtil
