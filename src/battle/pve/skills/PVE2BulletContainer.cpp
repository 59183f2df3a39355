/*
 * Creates the bullets of one skill as entities, passes their data to the hit tests and destroys
 * them. The `Create` functions for the types of bullets go through `Add`, which assigns the key
 * and stores the bullet in `bulletList`. In each round of hit tests, `GetBulletTempJobData` has to
 * run first, because it also records how many bullets had exploded by then. The
 * `CleanUpBulletList` with two parameters relies on this number afterwards. Bullets end in
 * `DestroyBullet`, with a split and an explosion, or in `Destroy`, without either.
 */
#include "battle/pve/skills/PVE2BulletContainer.h"

#include "actions/config/EntryForLevel.h"
#include "actions/nodes/base/NodeEffects.h"
#include "battle/BattleWorld.h"
#include "battle/GameValues.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/pve/skills/ActorLocalSkillEffectComponent.h"
#include "battle/pve/skills/BulletKindComponents.h"
#include "battle/pve/skills/SkillEffects.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "battle/queries/RayQueries.h"
#include "battle/weapons/bullets/BulletTags.h"
#include "ecs/world/WorldModule.h"
#include "engine/base/Debug.h"
#include "engine/render/Quality.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

using namespace PVE2GamePlayUtils;

namespace {

Vector3 ScaleOfRow(const Optional<PbProtocol::vector3>& scale) {
    if (!scale) return {};
    return {static_cast<float>(scale->x), static_cast<float>(scale->y), static_cast<float>(scale->z)};
}

/// Adds the component that only this type of bullet needs. Other types need none, or their callers add it.
void AddKindComponent(GameEntity& bullet, PVEBulletType type, const BulletLaunch& launch) {
    if (type == PVEBulletType::Spike || type == PVEBulletType::TurnBack) {
        // A spike only needs `startPos`, to which it falls if there is no ground below it.
        auto& turn = *bullet.AddComponent<BulletTurnBackComponent>();
        turn.startPos = launch.srcPos;
        turn.startScale = ScaleOfRow(launch.row.turnback_scale_start);
        turn.endScale = ScaleOfRow(launch.row.turnback_scale_end);
        turn.turnBackDis = launch.row.turnback_distance;
    } else if (type == PVEBulletType::Track) {
        auto& track = *bullet.AddComponent<BulletTrackComponent>();
        track.tarckTurnSpeed = launch.row.track_speed;
        track.trackInterval = launch.row.track_time;
    }
}

/// Loads the bullet's visible model and starts its effect.
void ShowBulletModel(RenderTransformComponent& visual, const BulletLaunch& launch) {
    // Rows without a visible model of their own show the logic model instead.
    const std::string& path = launch.row.model_path.empty() ? launch.row.logic_model : launch.row.model_path;
    // Load the model. `root` is null if it is missing.
    visual.SetTransform(path);
    Transform* root = visual.GetRoot();
    if (!root) return;
    root->SetPosition(launch.srcPos);
    root->SetLocalScale(launch.scale);
    if (auto* effect = root->Object().GetComponent<EffectCtrl>()) {
        // The effect must not end on its own. It is removed together with the bullet.
        effect->lifetime = 0;
        effect->Init(path, /*bAddUpdate=*/true);
        effect->EmittingTrail();
    }
}

/// Returns the speed factor from the owner's bullet speed upgrade. Only the local player has this upgrade, but it also
/// applies to entities that the player has summoned.
float BulletSpeedFactor(const GameEntity* owner) {
    // Resolves a single level: the entity found here isn't replaced by its own owner. If it no
    // longer exists, `owner` becomes null and the factor is 1.
    if (owner && owner->ownIndex() != 0) owner = FindEntity(owner->ownIndex());
    const auto* data = owner && owner->isLocalPlayer() ? owner->actorDataComponent() : nullptr;
    if (!data) return 1;
    return data->GetNowFloat(PbProtocol::PROPERTY_DATA_TYPE_PVE_Bullet_Speed);
}

void AddSideTag(GameEntity& bullet, const GameEntity* owner, const PbProtocol::BulletInfosData& row) {
    // A bullet without an owner counts as a monster's. It gets exactly one of the two tags, which
    // has to be added before `SideTagOf` can return it for filling in.
    const bool isRole = owner && owner->HasComponent<TagRoleTypeComponent>();
    bullet.AddComponent(isRole ? IndexOf<TagRoleBulletComponent> : IndexOf<TagMonsterBulletComponent>);
    *SideTagOf(bullet) = {.bulletId = row.tblId, .bulletRadius = row.damage_inner_radius};
    if (!ValuesOf(row.withstand_ids).empty()) bullet.AddComponent<BulletWithstandComponent>()->Init(row);
}

void HeadTowardsTarget(const PVE2BulletRenderData& bullet, const BulletLaunch& launch) {
    const Vector3 direction = (launch.targetPos - launch.srcPos).Normalized();
    // If start and target coincide, there is no direction to fly in. The bullet then keeps the
    // heading that it had.
    if (direction.SquaredLength() > 0.0001f) bullet.Head(direction);
    else Debug::LogWarning("Bullet Forward is zero!");
}

Vector3 DirectionOf(const BounceThrow& params) {
    // A positive rotation around the right axis would point down.
    const float angleUp = params.offsetAngle.x, angleToRight = params.offsetAngle.y;
    // The pitch has to come first. With the angles {30, 90}, the bullet is first raised by 30
    // degrees, then turned to the right of `root`, and still climbs at 30 degrees. In the opposite
    // order, it would already point along the right axis, so the pitch around this axis would
    // change nothing and the bullet would fly flat.
    const Vector3 pitched = Rotated(params.root.Forward(), -angleUp, params.root.Right());
    return Rotated(pitched, angleToRight, params.root.Up()).Normalized();
}

BulletChargeMissibleComponent& AddCharge(GameEntity& bullet, const MissileCharge& params) {
    auto& charge = *bullet.AddComponent<BulletChargeMissibleComponent>();
    charge.muzzleOffset = params.offset;
    charge.alterScale = params.alterScale;
    charge.scaleRatio = params.scaleRatio;
    // An absolute time: a missile created at 10 s with a delay of 1.5 s gets 11.5.
    charge.shootTimestamp = Time::RealtimeSinceStartup() + params.delayTime;
    charge.bUsePhysics = params.bUsePhysics;
    return charge;
}

EffectHandle HoldChargeEffect(const std::string& path, const GameEntity& owner, const TransformComponent& bullet) {
    EffectHandle effect = SpawnEffect(path, owner, bullet.GetPosition());
    if (effect) effect.Get()->GetTransform().SetForward(bullet.GetForward());
    return effect;
}

void ShowGroundMarker(BulletChargeMissibleComponent& charge, const std::string& path, const GameEntity& owner,
                      const TransformComponent& bullet) {
    charge.alterObj = HoldChargeEffect(path, owner, bullet);
    if (!charge.alterObj) return;
    // Only marks that exist are counted. If the effect couldn't be created, the function has
    // already returned.
    ++BattleValues().alterBulletCnt;
    Transform& mark = charge.alterObj.Get()->GetTransform();
    mark.SetLocalScale(charge.alterScale);
    RaycastHit ground;
    if (!IsOnGrounded(bullet.GetPosition(), ground)) mark.SetPosition(AtHeight(mark.Position(), ground.point.y));
    Quality::Current().depthTexture = true;
}

void RemoveBulletEntity(const EntityRef& bullet) {
    if (!bullet) return;
    // The charge's objects have to be restored while the component still exists, so this comes
    // before `DestroyFast`.
    if (auto* charge = bullet->bulletChargeMissibleComponent()) charge->RestoreObjects();
    const auto* visual = bullet->renderTransformComponent();
    if (auto* effect = visual && visual->root ? visual->root->Object().GetComponent<EffectCtrl>() : nullptr)
        effect->Pause();
    bullet->DestroyFast();
}

}  // namespace

/// Creates a bullet's entity with these components, and adds it to the list.
PVE2BulletRenderData& PVE2BulletContainer::Add(const PbProtocol::BulletInfosData& row, std::span<const int> components,
                                               const Vector3& position) {
    GameEntity& entity = Crowd::World().CreateEntity();
    entity.AddComponent(components);
    entity.transformComponent()->SetTransform(row.logic_model);
    entity.transformComponent()->SetPosition(position);

    // Keys count up, and the map is sorted by key, so loops over `bulletList` visit the bullets in
    // the order of their creation. `ClearBulletList` also relies on this to tell old bullets from
    // new ones.
    const uint32_t key = bulletCreationIndex;
    ++bulletCreationIndex;
    PVE2BulletRenderData& bullet = bulletList[key];
    // Only a pointer to the row is stored, so the row must outlive the bullet. The returned
    // reference stays valid when other bullets are added, because a `std::map` doesn't move its
    // elements.
    bullet = {.entity = &entity, .configData = &row};
    return bullet;
}

PVE2BulletRenderData& PVE2BulletContainer::CreateBullet(const BulletLaunch& launch, const BulletCourse& course) {
    static constexpr int kComponents[] = {IndexOf<StateComponent>, IndexOf<TransformComponent>,
                                          IndexOf<RenderTransformComponent>, IndexOf<VelocityComponent>,
                                          IndexOf<BulletDamagedRecordComponent>};
    const GameEntity* owner = FindEntity(static_cast<int64_t>(launch.ownIndex));
    PVE2BulletRenderData& bullet = Add(launch.row, kComponents, launch.srcPos);
    // With a speed of 20 in the row and an upgrade factor of 1.5, the bullet flies at 30. If the
    // owner no longer exists, the factor is 1.
    bullet.bulletSpeed = launch.row.bullet_speed * BulletSpeedFactor(owner);
    bullet.targetPos = launch.targetPos;
    bullet.ownIdex = launch.ownIndex;
    bullet.bulletType = course.bulletType;
    // The direction in which the bullet continues from `targetPos`. A bullet that circles around its owner doesn't need
    // one, and stores the owner's position here.
    bullet.nextFwd = course.nextFwd;
    bullet.maxDis = course.maxDis;
    // Whether the bullet explodes at `targetPos`.
    bullet.isTargetExplore = course.isTargetExplore;

    AddKindComponent(*bullet.entity, course.bulletType, launch);
    // The model is loaded before the bullet gets its direction, because `Head` also turns the
    // visible model.
    ShowBulletModel(*bullet.entity->renderTransformComponent(), launch);
    // Without a target, the caller sets the direction.
    const bool hasTarget = launch.targetPos != Vector3();
    if (hasTarget) HeadTowardsTarget(bullet, launch);
    SkillEffects::PlayShootSound(launch.row, launch.srcPos);
    AddSideTag(*bullet.entity, owner, launch.row);
    return bullet;
}

/// Throws a bullet that moves in arcs and bounces off the ground.
void PVE2BulletContainer::CreateBounceBullet(const BulletLaunch& launch, const BounceThrow& params) {
    // The target is left at zero, so `CreateBullet` doesn't set a direction. The launch angles
    // determine it below, and `launch.targetPos` is ignored.
    PVE2BulletRenderData& bullet =
        CreateBullet({launch.row, launch.ownIndex, launch.srcPos, {}, launch.scale}, {PVEBulletType::Bounce});
    const Vector3 direction = DirectionOf(params);
    auto& flight = *bullet.entity->AddComponent<BulletBounceComponent>();
    // Unlike the velocity of the entity, `curSpeed` includes the speed: the direction (0, 0.6,
    // 0.8) at a speed of 20 gives (0, 12, 16). Set it and `gravity` before calling `HopLength`,
    // which reads both from the component.
    flight.curSpeed = direction * bullet.bulletSpeed;
    flight.gravity = params.gravity;
    bullet.Head(direction);

    // The first arc ends at the ground, or earlier if there is a wall in the way.
    const float heightAboveGround = params.offsetY;
    bullet.maxDis = bullet.HopLength(heightAboveGround);
    const Vector3 horizontal = Horizontal(direction).Normalized();
    const auto wall = ObstacleAhead(launch.srcPos, horizontal, bullet.maxDis);
    // The target has no height of its own, so compare it with `IsOverTarget`, which ignores
    // heights, and not with `IsNearTarget`.
    bullet.targetPos = Horizontal(wall ? wall->point : launch.srcPos + horizontal * bullet.maxDis);
}

void PVE2BulletContainer::CreateSpiltBullet(const BulletLaunch& launch, const BulletSplit& split) {
    // The bullet flies like any other of type `Penetrate`. What makes it split when it is
    // destroyed is the component, which `Split` looks for.
    CreateBullet(launch, {PVEBulletType::Penetrate}).entity->AddComponent<BulletSplitComponent>()->Init(split);
}

void PVE2BulletContainer::CreateChargeMissibleBullet(const BulletLaunch& launch, const MissileCharge& params) {
    const Vector3 target = launch.targetPos + Vector3::Up() * params.offset.y;
    PVE2BulletRenderData& bullet =
        CreateBullet({launch.row, launch.ownIndex, launch.srcPos, target, launch.scale * params.scaleRatio},
                     {PVEBulletType::ChargeMissible});
    bullet.state = BulletState::Hang;
    BulletChargeMissibleComponent& charge = AddCharge(*bullet.entity, params);

    // `CreateBullet` has only scaled the visible model. Also apply `scaleRatio` to this part of the logic model.
    const TransformComponent& transform = *bullet.entity->transformComponent();
    if (Transform* part = transform.GetRoot() ? transform.GetRoot()->Find("main") : nullptr) charge.Enlarge(*part);
    const GameEntity* owner = FindEntity(static_cast<int64_t>(launch.ownIndex));
    // Without an owner, the missile still charges, but has neither a mark nor a charging effect,
    // and its model stays visible.
    if (!owner) return;
    ShowGroundMarker(charge, params.alterPath, *owner, transform);

    // If there is a charging effect, show it instead of the missile until the missile is fired.
    if (launch.row.bullet_firestorage_gfx.empty()) return;
    charge.loopEffectObj = HoldChargeEffect(launch.row.bullet_firestorage_gfx, *owner, transform);
    if (Transform* model = bullet.entity->renderTransformComponent()->GetRoot()) charge.Hide(model->Object());
}

uint32_t PVE2BulletContainer::CreateParticleBullet(const Vector3& targetPos, const PbProtocol::BulletInfosData& row) {
    // There is no velocity component and no visible model, so `Head` and `Direction` must not be
    // called for such a bullet. It has no side tag either.
    static constexpr int kComponents[] = {IndexOf<StateComponent>, IndexOf<TransformComponent>};
    Add(row, kComponents, targetPos).state = BulletState::Skip;
    // `Add` returns the bullet and not its key, but the key is the value that the counter had
    // before: if it is 8 now, the key is 7.
    const uint32_t keyOfNewBullet = bulletCreationIndex - 1;
    return keyOfNewBullet;
}

PVE2BulletRenderData* PVE2BulletContainer::Find(uint32_t key) {
    const auto found = bulletList.find(key);
    // An entry can outlast its entity if something else has destroyed the entity. It counts as not
    // found, so callers can use `entity` without another check.
    return found != bulletList.end() && found->second.entity ? &found->second : nullptr;
}

// Starts the next leg of a bullet reported by `GetBulletReboundTempJobData`. The direction leads
// from the bullet's current position to the new target and has length 1, since the speed is kept
// in `bulletSpeed`. Bullets without a velocity component, such as those for particles, are
// ignored.
void PVE2BulletContainer::SetReboundBulletNewTargetPos(uint32_t bulletIdx, const Vector3& targetPos,
                                                       const Vector3& nextFwd) {
    PVE2BulletRenderData* bullet = Find(bulletIdx);
    auto* velocity = bullet ? bullet->entity->velocityComponent() : nullptr;
    if (!velocity) return;
    velocity->SetBase_velocity((targetPos - bullet->Position()).Normalized());
    bullet->Follow({targetPos, nextFwd});
    bullet->ResetDamageRecord();
}

void PVE2BulletContainer::SetBounceBulletNewTarget(uint32_t bulletIdx, const Vector3& targetPos,
                                                   const Vector3& nextFwd) {
    PVE2BulletRenderData* bullet = Find(bulletIdx);
    auto* flight = bullet ? bullet->entity->bulletBounceComponent() : nullptr;
    if (!flight) return;
    // Changes the direction but keeps the speed. `nextFwd` must have length 1: with a length of
    // 1.1, a speed of 10 would become 11, and it would grow further with each bounce.
    flight->curSpeed = nextFwd * flight->curSpeed.Length();
    bullet->Head(flight->curSpeed.Normalized());
    // The new arc starts at the ground, so there is no additional drop. `HopLength` reads
    // `curSpeed`, which therefore has to be updated first.
    bullet->maxDis = bullet->HopLength(0);
    const Vector3 landing = bullet->Position() + Horizontal(nextFwd).Normalized() * bullet->maxDis;
    bullet->targetPos = Horizontal(targetPos == Vector3() ? landing : targetPos);
    addExploadedTargetFilter(*bullet);
    bullet->ResetDamageRecord();
}

// Hurts the enemies around the bullet in the next hit test. The damage is attributed to the local player, no matter who
// owns the bullet.
void PVE2BulletContainer::addExploadedTargetFilter(const PVE2BulletRenderData& bullet) const {
    const GameEntity* player = LocalPlayer();
    if (auto* effects = player ? player->actorLocalSkillEffectComponent() : nullptr)
        effects->AddSkillExplodedAOEFilter(ownerSkillId, bullet.configData->tblId, bullet.Position());
}

void PVE2BulletContainer::AddExplodedBullet(uint32_t nIdx) {
    // New keys go to the end, so the first `mExplodedBeforeJobs` entries stay the same while hit
    // tests are running. A key that is already listed isn't added again.
    if (std::ranges::find(hitGroundBulletList, nIdx) == hitGroundBulletList.end()) hitGroundBulletList.push_back(nIdx);
}

void PVE2BulletContainer::OnParticleBulletExploded(uint32_t idx) {
    PVE2BulletRenderData* bullet = Find(idx);
    if (!bullet) return;
    // The bullet isn't destroyed here. `GetBulletTempJobData` can still pass it to the next hit
    // tests, in its new state, and the cleanup after them destroys it.
    bullet->state = BulletState::Exploded;
    AddExplodedBullet(idx);
}

/// Creates the smaller bullets of the next generation, unless the bullet can't split or belongs to the last one.
void PVE2BulletContainer::Split(const PVE2BulletRenderData& bullet) const {
    const BulletSplit* split = bullet.entity->bulletSplitComponent();
    // With a `splitMaxCnt` of 2, a bullet with a count of 0 splits into bullets with a count of 1,
    // and these into bullets with a count of 2, which don't split any more.
    if (!split || split->curSplitCnt >= split->splitMaxCnt) return;
    BulletSplit next = *split;
    ++next.curSplitCnt;
    // Both lookups use the number of the new generation, so the first split reads the entries for
    // 1. If an entry is missing, the bullet doesn't split.
    const int32_t* count = EntryForLevel(next.newSplitCnts, next.curSplitCnt);
    const float* ratio = EntryForLevel(next.splitRatios, next.curSplitCnt);
    const Transform* root = bullet.entity->transformComponent()->GetRoot();
    const GameEntity* owner = FindEntity(static_cast<int64_t>(bullet.ownIdex));
    if (!count || !ratio || !root || !owner) return;
    CreateSplitBullet(*bullet.entity, *owner, {}, *count, *bullet.configData, ownerSkillId, next,
                      root->LocalScale() * *ratio);
}

void PVE2BulletContainer::DestroyBullet(uint32_t nIdx) {
    // The bullet leaves the list before `Split` can add new ones to it. The extracted node keeps
    // the data alive until the end of the function. A second call with the same key finds nothing,
    // so a bullet can't explode twice.
    const auto taken = bulletList.extract(nIdx);
    if (!taken || !taken.mapped().entity) return;
    const PVE2BulletRenderData& bullet = taken.mapped();
    // The split and the explosion both read the bullet's entity, so the entity has to be removed
    // last.
    Split(bullet);
    const float fromAbove = PVE2GamePlayConstant::Get().MonsterNormalHeightOffset;
    SkillEffects::ShowExplosion(*bullet.configData, SnapToGround(bullet.Position(), fromAbove));
    RemoveBulletEntity(bullet.entity);
}

// Destroys the first `count` listed bullets, of which there must be at least that many. Later keys
// move to the front: with three keys and a `count` of 2, the third one becomes the first and waits
// for the next cleanup.
void PVE2BulletContainer::DestroyListed(size_t count) {
    for (size_t i = 0; i < count; ++i) DestroyBullet(hitGroundBulletList[i]);
    hitGroundBulletList.erase(hitGroundBulletList.begin(), hitGroundBulletList.begin() + static_cast<ptrdiff_t>(count));
    mExplodedBeforeJobs = 0;
}

void PVE2BulletContainer::CleanUpBulletList() {
    DestroyListed(hitGroundBulletList.size());
}

void PVE2BulletContainer::CleanUpBulletList(std::span<const int32_t> hitAgentBullets,
                                            std::span<const PVE2BulletJobData> bulletLists) {
    DestroyListed(mExplodedBeforeJobs);
    // The hits contain slots in `bulletLists`, not keys: slot 0 may hold the bullet with key 7.
    // Pass the same array that the tests have used. A bullet that was also listed as exploded is
    // already gone, and is skipped.
    for (const int32_t slot : hitAgentBullets) DestroyBullet(bulletLists[slot].idx);
}

void PVE2BulletContainer::ClearBulletList() {
    // Destroyed bullets can still split. If the counter is at 10, the bullets with keys up to 9
    // explode, while the new ones start at key 10 and are removed by `Destroy` below without
    // exploding. Without this limit, the loop would also make each new generation explode.
    const uint32_t firstSplinter = bulletCreationIndex;
    CleanUpBulletList();
    while (!bulletList.empty() && bulletList.begin()->first < firstSplinter) DestroyBullet(bulletList.begin()->first);
    Destroy();
}

void PVE2BulletContainer::Destroy() {
    hitGroundBulletList.clear();
    mExplodedBeforeJobs = 0;
    // The member is emptied before the first entity is removed, so the loop runs over a list that
    // nothing else can change. `bulletCreationIndex` keeps its value, so old keys don't become
    // valid again.
    for (const auto& [key, bullet] : std::exchange(bulletList, {})) RemoveBulletEntity(bullet.entity);
}

void PVE2BulletContainer::GetBulletTempJobData(std::vector<PVE2BulletJobData>& data) {
    // After the hit tests, `CleanUpBulletList` only destroys the bullets that have exploded by now. Those that explode
    // during the tests still have to take part in the next ones.
    mExplodedBeforeJobs = hitGroundBulletList.size();
    for (const auto& [key, bullet] : bulletList) {
        const Transform* root = bullet.entity ? bullet.entity->transformComponent()->GetRoot() : nullptr;
        // Skipped bullets leave no gap in `data`, so a slot says nothing about the key. `idx`
        // leads back to the bullet.
        if (!root) continue;
        // Despite its name, `bullet_radius` is the radius of the damage, not that of the bullet.
        data.push_back({.radius = bullet.configData->damage_inner_radius,
                        .explosive_radius = bullet.configData->bullet_radius,
                        .pos = root->Position(),
                        .state = bullet.state,
                        .idx = key,
                        .bulletType = bullet.bulletType,
                        .scale = root->LocalScale().x});
    }
}

void PVE2BulletContainer::GetBulletReboundTempJobData(std::vector<PVE2ReboundBulletJobData>& data) const {
    for (const auto& [key, bullet] : bulletList) {
        const bool rebounds = bullet.bulletType == PVEBulletType::Rebound || bullet.bulletType == PVEBulletType::Track;
        // The entity has to be checked first, because `IsOverTarget` dereferences it. Heights
        // don't count: a bullet at (3.04, 5, 0) has reached the target (3, 0, 0), as it is only
        // 0.04 away horizontally.
        if (rebounds && bullet.entity && bullet.IsOverTarget(0.05f))
            data.push_back({bullet.Position(), bullet.nextFwd, bullet.maxDis, key});
    }
}

}  // namespace Quillory
