/*
 * Helpers for skill nodes: they find the actors that a skill belongs to or is aimed at, place
 * volleys on an arc, and measure time in fixed steps. The choice of opponents depends on the local
 * player's camp. The timers keep their state between calls.
 */
#include "actions/nodes/pve/SkillNodes.h"

#include "actions/nodes/weapons/Shooting.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/pve/PVE2MonsterDataComponent.h"
#include "battle/pve/skills/Upgrades.h"
#include "battle/queries/Regions.h"
#include "ecs/world/WorldModule.h"
#include "engine/math/Random.h"
#include "engine/scene/Transform.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace SkillNodes {

// An `ownIndex` of 0 means that there is no owner, so the actor itself is returned.
GameEntity* HolderOf(GameEntity& actor, bool ofSummoner) {
    return ofSummoner && actor.ownIndex() != 0 ? FindEntity(actor.ownIndex()) : &actor;
}

// Without a local player this is false, and `GetOpponents` then lists the roles.
bool IsOnPlayerSide(const GameEntity& actor) {
    const GameEntity* player = LocalPlayer();
    return player && CampOf(*player) == CampOf(actor);
}

void GetMonsters(std::vector<GameEntity*>& list) {
    PVE2MonsterDataComponent::Monsters().GetEntities(list);
}

void GetOpponents(const GameEntity& actor, std::vector<GameEntity*>& list) {
    static const Matcher kRoles = Matcher::AllOf<TagRoleTypeComponent>();
    if (IsOnPlayerSide(actor)) GetMonsters(list);
    else Crowd::World().GetGroup(kRoles).GetEntities(list);
}

bool Cooldown::TryUse(GameEntity& actor, float seconds) {
    // Rounding tolerance: the sum of the step durations is slightly too small.
    constexpr double kSlack = 1e-4;
    // For example, after a use at 10 s with a resulting cooldown of 2 s, the next use is possible
    // from 11.9999 s.
    const double due = lastFireTime + PVE2GamePlayUtils::GetPlayerBuffCDTimeFloat(&actor, seconds) - kSlack;
    // The cooldown belongs to a node, which is later reused for other actors. They don't have to wait for it.
    const bool isSameActor = mActor == &actor;
    if (isSameActor && Time::FixedNow() < due) return false;
    // Refused attempts return earlier, so they don't prolong the wait.
    mActor = &actor;
    lastFireTime = Time::FixedNow();
    return true;
}

ArcTarget TargetArc::TargetOfVolley(int32_t volleysBefore, const Transform& centre) const {
    ArcTarget target;
    target.position =
        GetTargetPosInAroundRegion(target.angle, centre.Position(), centre.Forward(), centre.Up(), startAngle,
                                   angleRange, distance, volleysBefore, positionCount, isClockwise);
    return target;
}

void RandomDelay::Begin(float from, float to) {
    mWait = Random::Range(from, to);
    // Start below 0, so that even a delay of 0 lasts until the next step.
    mElapsed = -0.0001f;
}

void RandomDelay::Step() {
    mElapsed += Time::FixedDeltaTime();
}

void StepCallback::Begin(const GameCoreSchedule::Updator& call) {
    // Removes the previous callback while `mCall` still holds it, so at most one is registered.
    End();
    mCall = call;
    need(GetFightGame(), "battle").coreSchedule().AddFixedUpdator(mCall);
    // The first call doesn't wait for the next fixed update. It comes after the registration, so a
    // callback can already call `End` in it.
    call(Time::FixedDeltaTime());
}

void StepCallback::End() {
    // Can be called repeatedly, and also when the battle is already gone.
    if (FightGame* battle = GetFightGame(); battle && mCall) battle->coreSchedule().RemoveFixedUpdator(mCall);
    mCall = {};
}

}  // namespace SkillNodes

}  // namespace Quillory
