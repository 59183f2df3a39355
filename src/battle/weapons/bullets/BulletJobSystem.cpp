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
    const bool hasTarget = targetPosition != Vector3();
    if (!hasTarget) {
        // Fly straight ahead, until the remaining range (`bulletDistance`) is used up.
        position += forward * std::min(flyDistance, bulletDistance);
        bulletDistance -= flyDistance;
        bToDestroyFlag = bulletDistance <= 0;
        return;
    }

    const Vector3 toTarget = targetPosition - position;
    const bool reachesTarget = toTarget.Length() < flyDistance;
    forward = toTarget.Normalized();
    position = reachesTarget ? targetPosition : position + forward * flyDistance;
    bToDestroyFlag = bAddSFXFlag = reachesTarget;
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

// Moves all bullets by one frame. `Fly` only adds ray bullets to `mRays`; a job then moves them on other threads, and
// `Cleanup` applies the results at the end of the frame.
void BulletJobSystem::Execute() {
    constexpr size_t kBatch = 64;
    m_hBulletUpdate.Complete();
    mRays.clear();
    _resizeBulletCache(mBullets->count());
    const float frame = GameCoreSchedule::frameDeltaTime();
    for (GameEntity& entity : mBullets->GetEntities()) {
        const FlyingBullet bullet(entity);
        BulletComponent& data = bullet.data;
        if (!data.active) continue;
        // A bullet that was just fired stays where it is for one frame.
        if (data.CreatMark) {
            data.CreatMark = false;
            continue;
        }
        data.elapseTime += frame;
        if (data.elapseTime >= data.existTime || !data.owner) AddDestory(bullet);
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
            if (const auto contact = bullet.Cast(bullet.StepRayStart(), forward, step))
                return AddDestory(bullet, /*hasHitActor=*/contact->isActor);
            return bullet.Move(forward * step);
        case PbProtocol::EBulletType_LASER:
            // Without a weapon, we don't know whether the owner is still firing. `Execute` ends the beam after
            // `existTime`.
            if (!bullet.data.owner->weaponComponent()) return;
            return bullet.IsBeamHeld() ? AimBeam(bullet) : AddDestory(bullet);
        case PbProtocol::EBulletType_DOT:
        case PbProtocol::EBulletType_PENETRATE:
            // In flight, these bullets always hurt enemies as if they were hit on the head.
            if (bullet.TryDamageTick()) inDamageScope(bullet, /*isBodyDamage=*/false);
            // The damage may have ended the battle, which destroys the bullet.
            if (entity) bullet.Move(forward * step);
    }
}

void BulletJobSystem::AddRay(const FlyingBullet& bullet, float step) {
    const auto* target = bullet.data.dest ? bullet.data.dest->transformComponent() : nullptr;
    const Transform* middle = target ? target->MiddleNode() : nullptr;
    mRays.push_back({.entity = &bullet.entity,
                     .position = bullet.Position(),
                     .forward = bullet.Forward(),
                     // Zero means that the bullet has no target, and flies straight ahead.
                     .targetPosition = middle ? middle->Position() : Vector3(),
                     .flyDistance = step,
                     .bulletDistance = bullet.data.distance,
                     .bToDestroyFlag = bullet.HasLostTarget()});
}

// The beam starts at the owner's weapon, and ends at the first obstacle on the camera's line of sight.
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
    // Approximate position of the muzzle, relative to the owner.
    constexpr Vector3 kMuzzle{0.1f, 0.1f, 0.5f};
    bullet.DrawBeam(root->TransformPoint(kMuzzle), direction, contact);
}

// Called at the end of each frame. Applies the results of the job that `Execute` has started.
void BulletJobSystem::Cleanup() {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("ECS.BulletJobCleanup");
    m_hBulletUpdate.Complete();
    if (static_cast<size_t>(mBullets->count()) >= MAX_BULLET_COUNT)
        Debug::LogError("Bullet Buffer Overflow:{0}", mBullets->count());
    for (const BulletProcessJob& ray : mRays) {
        if (ray.entity && mBullets->ContainsEntity(*ray.entity)) Apply(ray);
    }
    mRays.clear();
    // Return bullets to their pools once their trails have faded.
    mSpent.Release();
}

// Called on the main thread, after the job has moved the bullet.
void BulletJobSystem::Apply(const BulletProcessJob& ray) {
    constexpr const char* m_kHitGfxName = "Prefab/GFX/Game/Effect_Hit_01";
    const FlyingBullet bullet(*ray.entity);
    const GameEntity* target = bullet.data.dest.Get();
    bullet.transform.SetPosition(ray.position);
    bullet.transform.SetForward(ray.forward);
    bullet.data.distance = ray.bulletDistance;
    if (auto* effects = ray.bAddSFXFlag && target ? target->specilContainerComponent() : nullptr) {
        SpecilData& effect = effects->AddSpecilData(m_kHitGfxName);
        // The target shows at most two of these effects at the same time.
        effect.MaxCount = 2;
        effect.lifeTime = 0.8f;
        effect.forward = -ray.forward;
        effect.position = ray.position;
    }
    if (ray.bToDestroyFlag) AddDestory(bullet);
}

void BulletJobSystem::AddDestory(const FlyingBullet& bullet, bool hasHitActor) {
    const EntityRef entity = &bullet.entity;
    bullet.Stop();
    // Each client only reports the hits of its own player and bots.
    if (Impacts::ReportsHitsOf(bullet.data.owner.Get())) inDamageScope(bullet, /*isBodyDamage=*/!hasHitActor);
    // The damage may have ended the battle, which destroys the bullet.
    if (!entity) return;
    bullet.Explode(bullet.Position());
    mSpent.Add(bullet.entity);
}

/// Attributes damage over time to the weapon's skill, and other damage to the weapon, which is identified by its skin.
static int32_t SourceOfDamage(const GameEntity& owner, bool isDamageOverTime) {
    const auto* loadout = owner.initialWeaponComponent();
    if (!loadout) return 0;
    return isDamageOverTime ? loadout->GetSkillID() : loadout->GetSkinId();
}

void BulletJobSystem::inDamageScope(const FlyingBullet& bullet, bool isBodyDamage) {
    const BulletComponent& data = bullet.data;
    const bool isDamageOverTime = data.bulletType == PbProtocol::EBulletType_DOT,
               pierces = data.bulletType == PbProtocol::EBulletType_PENETRATE;
    const bool explodes = data.bulletType == PbProtocol::EBulletType_RPG;
    if (!isDamageOverTime && !pierces && !explodes) return;

    const int32_t camp = CampOf(*data.owner);
    const auto found = explodes ? OverlapSphereWithPlayer(bullet.Position(), data.radius, camp)
                                : OverlapCapsuleWithPlayer(bullet.Position(), data.length, data.radius, camp,
                                                           bullet.entity, /*throughWall=*/true);

    const int32_t weaponOrSkillId = SourceOfDamage(*data.owner, isDamageOverTime);
    const EntityRef entity = &bullet.entity;
    // Copy the list, because a reaction to the damage may search for actors, too, and overwrite it.
    for (const EntityRef& target : mTargets.Copy(found)) {
        // A piercing bullet hurts each enemy only once.
        if (target && (!pierces || bullet.TryRecordHit(*target)))
            ReportHit(bullet.HitOn(*target, isBodyDamage, weaponOrSkillId));
        // The damage may have ended the battle, which destroys the bullet.
        if (!entity || !data.owner) return;
    }
}

}  // namespace Quillory
