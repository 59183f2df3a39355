#include "battle/weapons/bullets/BulletJobSystem.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/actors/model/SpecilContainerComponent.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/queries/ActorQueries.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/camera/CameraHelper.h"
#include "core/profiling/ProfilerFactory.h"
#include "ecs/world/GameCoreSchedule.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

void BulletProcessJob::Execute() {
    if (bToDestroyFlag) return;
    if (targetPosition == Vector3()) {
        position += forward * std::min(flyDistance, bulletDistance);
        bulletDistance -= flyDistance;
        bToDestroyFlag = bulletDistance <= 0;
        return;
    }
    const Vector3 toTarget = targetPosition - position;
    forward = toTarget.Normalized();
    bToDestroyFlag = bAddSFXFlag = toTarget.Length() < flyDistance;
    position = bAddSFXFlag ? targetPosition : position + forward * flyDistance;
}

void BulletJobSystem::Initialize() {
    WorldModule& world = need(GetFightGame(), "battle").world();
    mBullets = &world.GetGroup(Matcher::AllOf<BulletComponent, TransformComponent>().NoneOf<DisabledComponent>());
    mRays.reserve(MAX_BULLET_COUNT);
}

void BulletJobSystem::TearDown() {
    m_hBulletUpdate.Complete();
    mRays = {};
    mSpent = {};
}

void BulletJobSystem::_resizeBulletCache(size_t bullets) {
    if (bullets < MAX_BULLET_COUNT) return;
    while (MAX_BULLET_COUNT <= bullets) MAX_BULLET_COUNT *= 2;
    Debug::LogError("Resize Bullet Job System Buffer to:{0}", MAX_BULLET_COUNT);
    mRays.reserve(MAX_BULLET_COUNT);
}

void BulletJobSystem::Execute() {
    constexpr size_t kBatch = 64;
    m_hBulletUpdate.Complete();
    mRays.clear();
    _resizeBulletCache(mBullets->count());
    const float frame = GameCoreSchedule::frameDeltaTime();
    for (GameEntity& entity : mBullets->GetEntities()) {
        const FlyingBullet bullet(entity);
        BulletComponent& data = bullet.data;
        if (!data.active || std::exchange(data.CreatMark, false)) continue;
        data.elapseTime += frame;
        if (data.elapseTime >= data.existTime || !data.owner) AddDestory(bullet, true);
        else Fly(bullet, data.speed * frame);
    }
    if (mRays.empty()) return;
    m_hBulletUpdate =
        Jobs::ScheduleParallel(mRays.size(), kBatch, [rays = mRays.data()](size_t i) { rays[i].Execute(); });
}

void BulletJobSystem::Fly(const FlyingBullet& bullet, float step) {
    const Vector3 forward = bullet.Forward();
    const EntityRef entity = &bullet.entity;
    switch (bullet.data.bulletType) {
        case PbProtocol::EBulletType_RAY: return AddRay(bullet, step);
        case PbProtocol::EBulletType_RPG:
            if (const auto contact = bullet.Cast(bullet.Position() - forward, forward, step))
                return AddDestory(bullet, !contact->isActor);
            return bullet.Move(forward * step);
        case PbProtocol::EBulletType_LASER:
            if (!bullet.data.owner->weaponComponent()) return;
            return bullet.IsBeamHeld() ? AimBeam(bullet) : AddDestory(bullet, true);
        case PbProtocol::EBulletType_DOT:
        case PbProtocol::EBulletType_PENETRATE:
            if (bullet.TryDamageTick()) inDamageScope(bullet, false);
            if (entity) bullet.Move(forward * step);
    }
}

void BulletJobSystem::AddRay(const FlyingBullet& bullet, float step) {
    const auto* target = bullet.data.dest ? bullet.data.dest->transformComponent() : nullptr;
    const Transform* middle = target ? target->MiddleNode() : nullptr;
    mRays.push_back({.entity = &bullet.entity,
                     .position = bullet.Position(),
                     .forward = bullet.Forward(),
                     .targetPosition = middle ? middle->Position() : Vector3(),
                     .flyDistance = step,
                     .bulletDistance = bullet.data.distance,
                     .bToDestroyFlag = bullet.HasLostTarget()});
}

void BulletJobSystem::AimBeam(const FlyingBullet& bullet) {
    auto* scene = GetSceneComponent<SceneComponent>();
    const CameraHelper* rig = scene ? scene->cameraHelper() : nullptr;
    const GameEntity& owner = *bullet.data.owner;
    const Transform* root = owner.transformComponent() ? owner.transformComponent()->GetRoot() : nullptr;
    if (!rig || !root || !owner.forwardComponent()) return;
    const Vector3 angles = owner.forwardComponent()->GetEulerAngle() + Vector3{rig->cameraAngle, 0, 0};
    const Vector3 direction = Quaternion::Euler(angles) * Vector3::Forward();
    const auto contact =
        bullet.Cast(root->TransformPoint(rig->cameraOffset), direction, FlyingBullet::_maxShootDistance);
    bullet.DrawBeam(root->TransformPoint({0.1f, 0.1f, 0.5f}), direction, contact);
}

void BulletJobSystem::Cleanup() {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("ECS.BulletJobCleanup");
    m_hBulletUpdate.Complete();
    if (static_cast<size_t>(mBullets->count()) >= MAX_BULLET_COUNT)
        Debug::LogError("Bullet Buffer Overflow:{0}", mBullets->count());
    for (const BulletProcessJob& ray : mRays) {
        if (ray.entity && mBullets->ContainsEntity(*ray.entity)) Apply(ray);
    }
    mRays.clear();
    mSpent.Release();
}

void BulletJobSystem::Apply(const BulletProcessJob& ray) {
    constexpr const char* m_kHitGfxName = "Prefab/GFX/Game/Effect_Hit_01";
    const FlyingBullet bullet(*ray.entity);
    const GameEntity* target = bullet.data.dest.Get();
    bullet.transform.SetPosition(ray.position);
    bullet.transform.SetForward(ray.forward);
    bullet.data.distance = ray.bulletDistance;
    if (auto* effects = ray.bAddSFXFlag && target ? target->specilContainerComponent() : nullptr) {
        SpecilData& effect = effects->AddSpecilData(m_kHitGfxName);
        effect.MaxCount = 2;
        effect.lifeTime = 0.8f;
        effect.forward = -ray.forward;
        effect.position = ray.position;
    }
    if (ray.bToDestroyFlag) AddDestory(bullet, true);
}

void BulletJobSystem::AddDestory(const FlyingBullet& bullet, bool isBodyDamage) {
    const EntityRef entity = &bullet.entity;
    bullet.Stop();
    if (Impacts::ReportsHitsOf(bullet.data.owner.Get())) inDamageScope(bullet, isBodyDamage);
    if (!entity) return;
    bullet.Explode(bullet.Position());
    mSpent.Add(bullet.entity);
}

void BulletJobSystem::inDamageScope(const FlyingBullet& bullet, bool isBodyDamage) {
    const BulletComponent& data = bullet.data;
    const bool isDamageOverTime = data.bulletType == PbProtocol::EBulletType_DOT,
               pierces = data.bulletType == PbProtocol::EBulletType_PENETRATE;
    if (!isDamageOverTime && !pierces && data.bulletType != PbProtocol::EBulletType_RPG) return;
    const int32_t camp = CampOf(*data.owner);
    const auto found = isDamageOverTime || pierces ? OverlapCapsuleWithPlayer(bullet.Position(), data.length,
                                                                              data.radius, camp, bullet.entity, true)
                                                   : OverlapSphereWithPlayer(bullet.Position(), data.radius, camp);
    const auto* loadout = data.owner->initialWeaponComponent();
    const int32_t source = !loadout ? 0 : isDamageOverTime ? loadout->GetSkillID() : loadout->GetSkinId();
    const EntityRef entity = &bullet.entity;
    for (const EntityRef& target : mTargets.Copy(found)) {
        if (target && (!pierces || bullet.TryRecordHit(*target)))
            ReportHit(bullet.HitOn(*target, isBodyDamage, source));
        if (!entity || !data.owner) return;
    }
}

}  // namespace Quillory
