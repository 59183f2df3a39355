#include "battle/weapons/bullets/BulletPool.h"

#include "assets/pools/AssetPool.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleServices.h"
#include "battle/FightGame.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/bullets/BulletComponent.h"
#include "battle/weapons/grenades/ParabolaComponent.h"
#include "core/managers/Manager.h"
#include "core/profiling/ProfilerFactory.h"
#include "ecs/world/DisabledComponent.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/physics/Rigidbody.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

namespace {

using ParkedBullets = std::vector<EntityRef>;

struct BulletPools {
    std::map<int32_t, ParkedBullets> byRow;
};

std::map<int32_t, ParkedBullets>& Pools() {
    return Runtime::State<BulletPools>().byRow;
}

/// Creates an entity with the bullet's model. Returns null if the model is missing.
GameEntity* CreateModelEntity(const PbProtocol::BulletInfosData& info) {
    GameEntity& entity = need(GetFightGame(), "battle").world().CreateEntity();
    auto& transform = *entity.AddComponent<TransformComponent>();
    transform.SetTransform(info.model_path);
    Transform* root = transform.GetRoot();
    if (!root) {
        Debug::LogWarning("Bullet {0} , {1} not found!!!", info.tblId, info.model_path);
        entity.Destroy();
        return nullptr;
    }
    if (auto* effect = root->Object().GetComponent<EffectCtrl>()) effect->Play();
    root->Object().SetActive(true);
    return &entity;
}

/// Fills in the data of a new or reused bullet.
void SetUp(BulletComponent& bullet, const PbProtocol::BulletInfosData& info, GameEntity* owner) {
    bullet.owner = owner;
    bullet.CreatMark = true;
    bullet.SetInfoData(owner, info);
}

GameEntity* CreateBulletEntity(const PbProtocol::BulletInfosData& info, GameEntity* owner) {
    GameEntity* entity = CreateModelEntity(info);
    if (!entity) return nullptr;
    SetUp(*entity->AddComponent<BulletComponent>(), info, owner);
    return entity;
}

void FillPool(ParkedBullets& parked, const PbProtocol::BulletInfosData& info) {
    for (int i = 0; i < info.preload_count; ++i) {
        if (GameEntity* entity = CreateBulletEntity(info, /*owner=*/nullptr)) {
            entity->AddComponent<DisabledComponent>();
            entity->transformComponent()->SetPoolState();
            parked.push_back(entity);
        } else {
            Debug::LogWarning("Bullet {0} EntityCreate Failed!!!", info.tblId);
        }
    }
}

/// Takes a bullet out of the pool, or returns null if there is none. Destroys bullets that have lost a component or
/// their model.
GameEntity* Take(ParkedBullets& parked) {
    while (!parked.empty()) {
        GameEntity* entity = parked.back().Get();
        parked.pop_back();
        if (!entity) continue;
        const auto* transform = entity->transformComponent();
        const bool hasModel = transform && transform->GetRoot();
        if (hasModel && entity->HasComponent<BulletComponent>()) return entity;
        if (!hasModel) Debug::LogError("Missing TransformComponent for Bullet Entity!");
        entity->Destroy();
    }
    return nullptr;
}

/// Lets a bullet fly from the position in `shot` in the direction `toTarget`. `target` is null if the bullet isn't
/// aimed at an entity. Returns null if the bullet's model is missing.
GameEntity* Launch(const PbProtocol::BulletInfosData& info, GameEntity* source, const Vector3& toTarget,
                   GameEntity* target, const BulletShot& shot) {
    GameEntity* entity = CreateButtle(info, source);
    if (!entity) return nullptr;
    auto& bullet = *entity->bulletComponent();
    bullet.bulletInfo = &info;
    bullet.damageType = shot.damageType;
    // The server receives this number with each hit of the bullet.
    bullet.serialNum = shot.realSerialNum;
    bullet.powerRatio = shot.powerRatio;
    bullet.isSkill = shot.isSkill;
    bullet.dest = target;

    const Vector3 forward = toTarget.Normalized();
    auto& transform = *entity->transformComponent();
    transform.SetForward(forward);
    transform.SetPosition(shot.shootPos);
    bullet.SetTransform(transform.GetRoot(), info.model_path);
    // Only the first bullet of a volley has a muzzle flash.
    PlayBulletFireGfx(shot.indexNum, info, *entity, shot.shootPos, forward);
    return entity;
}

void Park(Transform& model) {
    model.SetPosition(AssetPool::OutScreenPosition);
    // Stop the rigidbody of a ball, or it would fall forever.
    if (auto* body = model.Object().GetComponent<Rigidbody>()) {
        body->SetUseGravity(false);
        body->SetVelocity({});
        body->SetAngularVelocity({});
    }
}

/// Returns the part of the target's body that is hit at a point, a `PbProtocol::EActorPartType`.
int32_t PartAt(const Vector3& point, const GameEntity* target) {
    const auto* transform = target ? target->transformComponent() : nullptr;
    if (!transform) return PbProtocol::EActorPartType_None;
    constexpr float kHeadHeight = 0.5f;
    const float height = point.y - transform->GetPosition().y;
    return height > kHeadHeight ? PbProtocol::EActorPartType_Head : PbProtocol::EActorPartType_Body;
}

}  // namespace

void InitBulletPool(const std::map<int32_t, int32_t>& bulletList) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("ECS.InitBulletPool");
    auto& profiles = need(Manager::Get<ProfileManager>(), "config tables");
    // IDs of the bullets that aren't created in advance, but only when they are fired.
    constexpr int32_t kWithoutPool[] = {11, 15, 17, 18};
    for (const auto& [id, count] : bulletList) {
        if (std::ranges::count(kWithoutPool, id) > 0 || Pools().contains(id)) continue;
        const auto* info = profiles.GetBulletInfosDataByID(id);
        if (!info) {
            Debug::LogError("Bullet {0} not exist!!!", id);
        } else if (!info->model_path.empty() && info->preload_count > 0) {
            FillPool(Pools()[info->tblId], *info);
        }
    }
}

void ClearBulletPool() {
    Pools().clear();
}

GameEntity* CreateButtle(const PbProtocol::BulletInfosData& bulletInfo, GameEntity* source) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("ECS.CreateBullet");
    GameEntity* entity = Take(Pools()[bulletInfo.tblId]);
    if (!entity) return CreateBulletEntity(bulletInfo, source);
    entity->RemoveComponent<DisabledComponent>();
    auto& bullet = *entity->bulletComponent();
    bullet.Reset();
    SetUp(bullet, bulletInfo, source);
    entity->transformComponent()->ReUse();
    return entity;
}

GameEntity* CreateBullet(const PbProtocol::BulletInfosData& bulletInfo, GameEntity* source, GameEntity& dest,
                         const BulletShot& shot) {
    const auto* target = dest.transformComponent();
    const Transform* middle = target ? target->MiddleNode() : nullptr;
    const Vector3 aimPoint = middle ? middle->Position() : Vector3();
    return Launch(bulletInfo, source, aimPoint - shot.shootPos, &dest, shot);
}

GameEntity* CreateBullet(const PbProtocol::BulletInfosData& bulletInfo, GameEntity* source, const Vector3& dest,
                         const BulletShot& shot, GameEntity* target) {
    const Vector3 toTarget = dest - shot.shootPos;
    GameEntity* entity = Launch(bulletInfo, source, toTarget, target, shot);
    if (!entity) return nullptr;
    auto& bullet = *entity->bulletComponent();
    bullet.distance = toTarget.Length();
    bullet.startPosition = shot.shootPos;
    bullet.endPosition = dest;
    bullet.damagePart = PartAt(dest, target);
    return entity;
}

void PlayBulletFireGfx(int32_t indexNum, const PbProtocol::BulletInfosData& bulletInfo, GameEntity& bullet,
                       const Vector3& shootPos, const Vector3& forward) {
    const bool isFirstOfVolley = indexNum == 1;
    if (!isFirstOfVolley || bulletInfo.bullet_fire_gfx.empty()) return;
    Runtime::State<BattleServices>().addEffect(bulletInfo.bullet_fire_gfx, bullet, shootPos, forward);
}

void ReleaseButtle(GameEntity* entity) {
    if (!entity || entity->HasComponent<DisabledComponent>()) return;
    auto* bullet = entity->bulletComponent();
    const auto pool = bullet ? Pools().find(bullet->TableID) : Pools().end();
    if (pool == Pools().end()) return entity->Destroy();
    entity->AddComponent<DisabledComponent>();
    bullet->distance = 0;
    bullet->elapseTime = 0;
    bullet->dest = nullptr;
    if (bullet->effect) bullet->effect->Pause();
    if (const auto* transform = entity->transformComponent(); transform && transform->GetRoot())
        Park(*transform->GetRoot());
    pool->second.push_back(entity);
}

GameEntity* CreateSkillButtle(const PbProtocol::BulletInfosData& bulletInfo) {
    GameEntity* entity = CreateModelEntity(bulletInfo);
    if (!entity) return nullptr;
    entity->AddComponent<ParabolaComponent>();
    entity->AddComponent<RenderTransformComponent>();
    return entity;
}

}  // namespace Quillory
