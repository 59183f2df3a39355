/*
 * Runs one round of hit tests for an actor's skills in two halves. `Begin` copies enemies, filters
 * and bullets into `mJobs` and starts the jobs. The game goes on until `Finish` waits for them,
 * turns each hit into damage and effects, and removes what is used up. Hits name their targets by
 * index, so `mEnemies`, `mJobs.Positions` and `mJobs.Agents` must stay parallel. Neither half
 * empties these lists, so `Release` has to come before the next `Begin`.
 */
#include "battle/pve/skills/SkillEffectPass.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/model/SpecilContainerComponent.h"
#include "battle/combat/damage/LocalDamageReqComponent.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/crowd/MassAgent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/pve/PVE2Damage.h"
#include "battle/pve/skills/ActorLocalSkillEffectComponent.h"
#include "battle/pve/skills/BulletKindComponents.h"
#include "battle/pve/skills/SkillEffects.h"
#include "core/profiling/ProfilerSample.h"
#include "ecs/world/WorldModule.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "engine/time/Time.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

using namespace PbProtocol;

namespace {

// The ID 0 stands for a hit without a bullet, as in `HitByTouch`. Callers have to expect null.
const BulletInfosData* RowOfBullet(int32_t bulletId) {
    return bulletId == 0 ? nullptr : Tables().GetBulletInfosDataByID(bulletId);
}

void PlayHitReaction(const BulletInfosData* row, const GameEntity* attacker, GameEntity* target) {
    if (row) PVE2GamePlayUtils::AddHitEffectAction(row->hit_action_id, attacker, target, row->punch_back);
}

/// Shows an effect on the side of the target that faces the attacker. Returns null if the path is empty or the target
/// can't show effects.
SpecilData* AddHitSpark(const std::string& path, const Vector3& attackerPos, const GameEntity& target, float lifeTime,
                        int32_t maxCount) {
    auto* effects = target.specilContainerComponent();
    if (!effects || path.empty()) return nullptr;
    SpecilData& spark = effects->AddSpecilData(path);
    spark.forward = (attackerPos - PositionOf(target)).Normalized();
    // The spark sits 0.2 in front of the target. With the attacker at z = 0 and the target at z =
    // 5, `forward` is (0, 0, -1) and the spark is at z = 4.8.
    spark.position = PositionOf(target) + spark.forward * 0.2f;
    spark.lifeTime = lifeTime;
    spark.MaxCount = maxCount;
    return &spark;
}

void RequestDamageToPlayer(const GameEntity& attacker, const GameEntity& player, int32_t skillId, int32_t bulletId) {
    auto* requests = GetSceneComponent<LocalDamageReqComponent>();
    if (!requests) return;
    const int32_t damage = PVE2GamePlayUtils::ComputeWeaponDamage(attacker, player, skillId, EActorPartType_Body, true);
    requests->AddDamageReqData(attacker, player, skillId, bulletId, static_cast<float>(damage),
                               EDamageType_LocalRoleDamage);
}

}  // namespace

void SkillEffectPass::Begin(GameEntity& owner) {
    mOwner = &owner;
    // Kept separately, because `Finish` still names the owner in its warning when `mOwner` is
    // already gone.
    mOwnerIndex = owner.Index();
    mEffects = owner.actorLocalSkillEffectComponent();
    // Filters that were added during an earlier pass join the list here. This has to come before
    // the loop over `TargetFilters`, or they would miss this pass too.
    mEffects->UpdatePendingFilters();
    // Hit tests that are added from now on have to wait for the next pass.
    mEffects->UpdateSkillEffectJobState(/*bInFlight=*/true);
    // Position and time are fixed for the whole pass. They must be set first: `AddEnemies` needs
    // the position for the agents' data, and `AddFilter` compares the time with the damage
    // intervals.
    mJobs.PlayerPos = PositionOf(owner);
    mJobs.CurrentTime = static_cast<float>(Time::FixedNow());
    CollectEnemies();

    const ProfilerSample sample("SEJS.CheckSkillCollision");
    for (const TargetFilter& filter : mEffects->TargetFilters()) AddFilter(filter);
    // 300 enemies on 8 processors give batches of 37. With 5 enemies the division gives 0, so the
    // batch is raised to 1 below. The inner `max` prevents a division by zero.
    const size_t enemiesPerProcessor = mEnemies.size() / std::max(Application::Current().device.processorCount, 1);
    mJobs.Schedule(/*batch=*/std::max<size_t>(enemiesPerProcessor, 1));
}

void SkillEffectPass::CollectEnemies() {
    static const Matcher kCrowd =
        Matcher::AllOf<AIMassAgentComponent, IdComponent>().NoneOf<PVE2MonsterFallingComponent>();
    // Excludes what `kCrowd` requires, so no monster can be in both groups and be hit twice by one
    // test.
    static const Matcher kElites = Matcher::AllOf<TagMonsterTypeComponent>().NoneOf<AIMassAgentComponent>();
    static const Matcher kPlayers = Matcher::AllOf<TagRoleTypeComponent, TransformComponent>();
    const ProfilerSample sample("SEJS.ConvertAgentData");
    // For an owner that isn't a player character, the players are the enemies.
    if (ActorTypeOf(*mOwner) != EActorType_Role) return AddEnemies(kPlayers);
    AddEnemies(kCrowd);
    AddEnemies(kElites);
}

void SkillEffectPass::AddEnemies(const Matcher& matcher) {
    for (GameEntity& enemy : Crowd::World().GetGroup(matcher).GetEntities()) {
        const auto* transform = enemy.transformComponent();
        // Skip before anything is added, so that the three lists keep the same length and order.
        if (!transform) continue;
        const MassAgent* agent = Crowd::AgentOf(enemy);
        mEnemies.emplace_back(&enemy);
        mJobs.Positions.push_back(transform->GetPosition());
        mJobs.Agents.push_back(agent ? agent->GetData(mJobs.PlayerPos) : transform->GetAgentJobData());
    }
}

/// Adds a hit test to the jobs, unless it was run too recently. Copies the skill's bullets if the test needs them.
void SkillEffectPass::AddFilter(const TargetFilter& filter) {
    using enum PVESkillCheckType;
    if (filter.eCheckType == PlayerAOEDamageCheck) {
        // A `lastDamageTime` of 0 means that the test hasn't run yet. After a run at 10 with an
        // interval of 2, passes before 12 leave the filter out.
        if (filter.lastDamageTime > 0 && mJobs.CurrentTime < filter.lastDamageTime + filter.damageInterval) return;
        // The interval counts from the start of the test, even if it hits nobody.
        mEffects->UpdatePlayerAOEFilter(filter.key, filter.damageCheckRadius, filter.damageInterval, mJobs.CurrentTime);
    } else if (filter.eCheckType == BulletAOEDamageCheck) {
        // `CleanUp` removes this test after a single pass, so the explosion is only shown once.
        if (const BulletInfosData* row = RowOfBullet(filter.bulletId))
            SkillEffects::ShowExplosion(*row, filter.filterPos);
    } else if (filter.eCheckType == BulletCollisionCheck || filter.eCheckType == BulletDamageCheck) {
        // Several filters of a skill share one copy of its bullets. The skill is added even if it
        // has no bullets, and then its list stays empty.
        if (!mJobs.FindSkill(filter.skillId)) {
            HitJobs::SkillBullets& skill = mJobs.AddSkill(filter.skillId);
            if (auto* bullets = mEffects->Bullets(filter.skillId)) bullets->GetBulletTempJobData(skill.bullets);
        }
    }
    // The position in this list is the index that `Finish` passes to `HitsOf`.
    mJobs.filters.push_back(filter);
}

void SkillEffectPass::Finish() {
    // Wait even if the owner is gone, as the jobs may still be using the lists.
    mJobs.Complete();
    if (!mOwner || !mEffects) return Debug::LogWarning("Entity Invalid ,Skip UpdateSkillEffectJob {0}", mOwnerIndex);
    {
        const ProfilerSample sample("SEJS.UpdateSkillDamage");
        for (size_t i = 0; i < mJobs.filters.size(); ++i) {
            for (const SkillHit& hit : mJobs.HitsOf(i)) Apply(mJobs.filters[i], hit);
        }
        SendDamageRequest();
    }
    // Check again: reporting a hit can lead to `Release`, which resets `mEffects`.
    if (mEffects) CleanUp();
}

void SkillEffectPass::Apply(const TargetFilter& filter, const SkillHit& hit) {
    using enum PVESkillCheckType;
    // `hit.target` is an index into the lists from `Begin`. The enemy may have been destroyed
    // since, and an earlier hit of this loop may have removed the owner.
    GameEntity* enemy = mEnemies[hit.target].Get();
    if (!enemy || !mOwner || !mEffects) return;
    if (filter.eCheckType == MonsterCollisionCheck) HitByTouch(filter, *enemy, mJobs.Positions[hit.target]);
    else if (filter.eCheckType == PlayerAOEDamageCheck) HitByAura(filter, *enemy);
    else if (filter.eCheckType == BulletDamageCheck) HitByBullet(filter, *enemy, hit.bullet);
    else _addHitDamage(*mOwner, *enemy, mJobs.PlayerPos, filter.skillId, filter.bulletId);
}

// The roles are reversed here: the monster attacks and the owner is hurt. `position` is where the
// monster was at `Begin`.
void SkillEffectPass::HitByTouch(const TargetFilter& filter, GameEntity& monster, const Vector3& position) {
    if (ActorTypeOf(monster) != EActorType_Monster) return;
    _addHitDamage(monster, *mOwner, position, filter.skillId, 0);
    if (MassAgent* agent = Crowd::AgentOf(monster)) agent->lastDamageTime = mJobs.CurrentTime;
}

void SkillEffectPass::HitByAura(const TargetFilter& filter, GameEntity& enemy) {
    _addHitDamage(*mOwner, enemy, mJobs.PlayerPos, filter.skillId, filter.bulletId);
    PVE2GamePlayUtils::AddHitEffectAction(filter.hitEffectActionId, mOwner.Get(), &enemy, false);
    const std::string& path = ActorLocalSkillEffectComponent::GetPlayerAOEEffectGfxPath(filter.hitEffectPathIdx);
    SpecilData* spark = AddHitSpark(path, mJobs.PlayerPos, enemy, 0.4f, 1);
    // Without a path or a container for effects there is nothing to attach. The damage and the hit
    // action above have already happened.
    if (!spark) return;
    spark->isFollow = true;
    // Attached to the visual root, so that the spark moves with the enemy. It comes in addition to
    // the spark that `_addHitDamage` may show for the bullet.
    if (const auto* visual = enemy.renderTransformComponent()) spark->parent = visual->GetRoot();
}

void SkillEffectPass::HitByBullet(const TargetFilter& filter, GameEntity& enemy, uint32_t key) {
    const auto& bullets = need(mEffects->Bullets(filter.skillId), "bullets of a hit").GetBulletMap();
    const auto bullet = bullets.find(key);
    // The bullet may have disappeared while the jobs were running.
    if (bullet == bullets.end() || !bullet->second.entity) return;
    auto* record = bullet->second.entity->bulletDamagedRecordComponent();
    // A bullet can touch the same enemy in several passes, but the record lets it hurt this enemy
    // only once. Bullets without a record do damage on each hit.
    if (!record || !record->CheckEntityIsDamaged(ActorIndex(enemy))) {
        if (record) record->SetDamagedEntityId(ActorIndex(enemy));
        _addHitDamage(*mOwner, enemy, mJobs.PlayerPos, filter.skillId, filter.bulletId);
    }
    // Also played when the record has prevented the damage.
    PlayHitReaction(RowOfBullet(filter.bulletId), mOwner.Get(), &enemy);
}

/// Called for each hit. If one of the two was created by this client and not by the server, this client calculates the
/// damage, and the hit is added to `_LocalDamageDatas`. Otherwise, reports it to the server. In both cases, shows the
/// effects of the hit.
void SkillEffectPass::_addHitDamage(GameEntity& attacker, GameEntity& beHurt, const Vector3& Pos, int32_t skillId,
                                    int32_t bulletId) {
    // Several hits of one pass can have the same target, and an earlier one may have killed it.
    if (PVE2GamePlayUtils::IsEntityDead(&attacker) || PVE2GamePlayUtils::IsEntityDead(&beHurt)) return;
    const BulletInfosData* row = RowOfBullet(bulletId);
    DamageHit hit{.sourceIndex = ActorIndex(attacker),
                  .targetIndex = ActorIndex(beHurt),
                  .part = EActorPartType_Body,
                  .weaponOrSkillId = skillId,
                  .damageType = EDamageType_Shoot,
                  .pos = Pos,
                  .bulletId = bulletId};
    if (PVE2GamePlayConstant::IsLocalEntity(attacker.Index()) || PVE2GamePlayConstant::IsLocalEntity(beHurt.Index())) {
        // `SendDamageRequest` applies the damage after all hits of this step are known.
        hit.pos = PositionOf(beHurt);
        _LocalDamageDatas.push_back(hit);
        // The server controls the health of the local player. The entry above only makes the player react to the hit.
        if (beHurt.isLocalPlayer()) RequestDamageToPlayer(attacker, beHurt, skillId, bulletId);
    } else {
        // The server expects this type for attackers that an AI controls.
        if (attacker.isAI()) hit.damageType = EDamageType_Blast;
        ReportHit(hit);
        PlayHitReaction(row, &attacker, &beHurt);
    }
    // Hits without a bullet, such as touches, have no spark or sound.
    if (!row) return;
    AddHitSpark(row->hit_effect, PositionOf(attacker), beHurt, row->hit_effect_lift_time, row->hit_effect_max_count);
    SkillEffects::PlaySound(row->shoot_sound_body, PositionOf(beHurt));
}

// If the list is cleared while the first of 3 hits is reported, the next check is 1 < 0 and the
// loop ends. Otherwise the entries stay until `Release`.
void SkillEffectPass::SendDamageRequest() {
    // Copy each hit and access the list by index: a kill may end the battle, which clears the list.
    for (size_t i = 0; i < _LocalDamageDatas.size(); ++i) ReportHit(DamageHit(_LocalDamageDatas[i]));
}

void SkillEffectPass::CleanUp() {
    const ProfilerSample sample("SEJS.Cleanup");
    for (const HitJobs::SkillBullets& skill : mJobs.Skills()) {
        // Passes the copies from `Begin` along with `collided`, because the skill's own bullets
        // may have changed during the jobs.
        if (auto* bullets = mEffects->Bullets(skill.skillId)) bullets->CleanUpBulletList(skill.collided, skill.bullets);
    }
    for (const TargetFilter& filter : mJobs.filters) {
        // The loop runs over the copies in `mJobs`, so removing the original doesn't disturb it.
        if (filter.eCheckType == PVESkillCheckType::BulletAOEDamageCheck) mEffects->RemoveTargetFilterByKey(filter.key);
        // Skills whose bullets were copied have been handled by the loop above. The others have no
        // collision results and get the plain cleanup.
        auto* bullets = mJobs.FindSkill(filter.skillId) ? nullptr : mEffects->Bullets(filter.skillId);
        if (bullets) bullets->CleanUpBulletList();
    }
}

// Clears the jobs first, as they may still be running. `clear` keeps the memory of the vectors for
// the next pass. A second call, such as the one from the destructor, finds `mEffects` null and
// leaves the state of the component alone.
void SkillEffectPass::Release() {
    mJobs.Clear();
    mEnemies.clear();
    _LocalDamageDatas.clear();
    if (const auto effects = std::exchange(mEffects, nullptr)) effects->UpdateSkillEffectJobState(false);
}

}  // namespace Quillory
