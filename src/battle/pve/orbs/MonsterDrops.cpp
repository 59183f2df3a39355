/*
 * Decides what a dead actor drops and places the item in the scene for the player to collect. The
 * roll comes first and yields an item ID with its experience, or nothing. The ID then leads to a
 * table row with the model, from which an object is created through the effect manager. Once the
 * object carries the drop's data and the parameters of its flight, it is handed to the
 * `CollectableItemManager`.
 */
#include "battle/pve/orbs/MonsterDrops.h"

#include "battle/ActorHelpers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/PVE2GamePlayUtils.h"
#include "battle/pve/orbs/CollectableItemManager.h"
#include "battle/pve/orbs/CollectableItemProxy.h"
#include "engine/math/Random.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

using namespace PbProtocol;

std::optional<MonsterDrop> RollMonsterDrop(const ActorDataComponent& dead) {
    const auto* items = CollectableItemManager::Instance();
    if (!items) return std::nullopt;
    if (dead.actorType == EActorType_Monster) {
        // The check for 0 keeps a monster without experience from yielding a drop whose `exp`
        // would read as "the server decides". The comparison is strict, so a probability of 100
        // lets every roll pass.
        if (dead.actorExp == 0 || Random::Range(0, 100) > dead.actorExpDropProbability) return std::nullopt;
        return MonsterDrop{.itemId = items->GetDynamicDropItemId(dead.actorExp), .exp = dead.actorExp};
    }

    const bool isEliteOrBoss = dead.actorType == EActorType_Elite || dead.actorType == EActorType_Boss;
    // Any other actor type gets no row, so it drops nothing, just like an elite or boss without
    // one.
    const auto* row = isEliteOrBoss ? CollectableItemManager::GetDynamicDropDataFromRoleId(dead.actorTblId) : nullptr;
    const bool dropsItem = row && row->drop_item;
    if (!dropsItem) return std::nullopt;
    constexpr int32_t kDecidedByServer = 0;
    return MonsterDrop{.itemId = row->dropentity_id, .exp = kDecidedByServer};
}

/// Creates the scene object of an item. Returns null if that isn't possible, or if the object isn't an item.
static CollectableItemProxy* AddItemObject(EffectLevelManager& effects, const std::string& path,
                                           const GameEntity& owner, const Vector3& position) {
    SceneObject* object = effects.AddEffect(path, &owner, position, {.bAddFrameUpdate = false});
    auto* item = object ? object->GetComponent<CollectableItemProxy>() : nullptr;
    // Without this, an object lacking the component would stay in the scene although the caller
    // only sees null.
    if (!item) effects.RemoveEffect(path, object);
    return item;
}

void PVE2GamePlayUtils::CreateMonsterDropItemItemDirect(GameEntity& dead, GameEntity* player, const Vector3& posOffset,
                                                        float scale, float targetHeight, float midWayHeight,
                                                        float midWayLerp, float flySpeed) {
    const auto* actor = dead.actorDataComponent();
    auto* effects = EffectLevelManager::sharedInstance();
    if (!actor || !effects || !player || !dead.transformComponent() || !player->transformComponent()) return;
    const auto drop = RollMonsterDrop(*actor);
    const auto* row = drop ? Tables().GetActorInfosDataByID(drop->itemId) : nullptr;
    // The row is also null if nothing dropped, so `drop` certainly holds a value below this line.
    if (!row) return;

    const std::string& path = row->renderModel_path;
    const Vector3 ground = _checkGroundPos(PositionOf(dead));
    CollectableItemProxy* item = AddItemObject(*effects, path, *player, ground + posOffset);
    if (!item) return;
    item->DropActorID = actor->actorTblId;
    item->ItemID = drop->itemId;
    item->Exp = drop->exp;
    item->PoolPath = path;
    item->DropExpTblId = actor->dropExpTblId;
    if (item->effectCtrl) item->effectCtrl->Init(path, false);
    item->GetTransform().SetLocalScale(Vector3::One() * scale);
    // `posOffset` only applies while the effect starts. After that, the item lies on the ground.
    item->GetTransform().SetPosition(ground);
    item->playerRoot = player->transformComponent()->GetRoot();
    item->targetHeight = targetHeight;
    item->midWayLerp = midWayLerp;
    item->midWayHeight = midWayHeight;
    item->flySpeed = flySpeed;
    // Comes last so that the manager gets a fully filled item. The instance was there for the
    // roll: `RollMonsterDrop` returns nothing without a manager.
    CollectableItemManager::Instance()->AddItem(*item);
}

}  // namespace Quillory
