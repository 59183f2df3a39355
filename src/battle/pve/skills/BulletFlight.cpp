#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/GameValues.h"
#include "battle/SceneHelpers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/pve/skills/BulletKindComponents.h"
#include "battle/pve/skills/PVE2BulletContainer.h"
#include "battle/pve/skills/SkillEffects.h"
#include "battle/pve/skills/SkillGeometry.h"
#include "battle/queries/RayQueries.h"
#include "battle/weapons/bullets/BulletTags.h"
#include "engine/render/Quality.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

using namespace PVE2GamePlayUtils;

/// Moves one bullet by one fixed step.
class PVE2BulletContainer::Flight {
public:
    Flight(PVE2BulletContainer& container, uint32_t key, PVE2BulletRenderData& bullet, const Vector3& centerPos)
        : mContainer(container),
          mKey(key),
          mBullet(bullet),
          mEntity(*bullet.entity),
          mTransform(*mEntity.transformComponent()),
          mRow(*bullet.configData),
          mCentre(centerPos) {}

    /// Returns false if the flight has ended.
    bool Step() {
        const bool wasIntercepted = SideTagOf(mEntity)->isDestroy;
        const bool explodesAtTarget = mBullet.isTargetExplore && mBullet.IsNearTarget(kArrivalDistance);
        if (wasIntercepted || explodesAtTarget) return false;

        const float speed = Steer();
        const float length = speed * mSeconds;
        const Vector3 next = ClampToLeg(mBullet.Position() + mBullet.Direction() * length);
        mBullet.lifeTime += mSeconds;
        if (Is(PVEBulletType::TurnBack)) updateTurnBackBulletScaleAndVelocity();
        if (LandsOrExpires(next, length)) return false;
        // A missile that is still charging doesn't fly yet.
        if (length > 0) {
            MoveTo(next);
            mBullet.state = BulletState::Flying;
        }

        if (Is(PVEBulletType::ChargeMissible)) SlideAlongWall();
        const bool hasLanded = Is(PVEBulletType::Bounce) && mBullet.IsOverTarget(kLandingDistance);
        return !hasLanded || BounceOff(next);
    }

private:
    /// Distances in metres. A bullet that is this close to its target has reached it.
    static constexpr float kArrivalDistance = 0.05f, kTurnDistance = 0.1f, kLandingDistance = 0.03f;
    static constexpr float kMaxSpikeFall = 99;

    bool Is(PVEBulletType type) const { return mBullet.bulletType == type; }

    void MoveTo(const Vector3& position) const {
        mTransform.SetPosition(position);
        mTransform.SetLerpTime(mSeconds);
    }

    void Reverse() const { mBullet.Head(-mEntity.velocityComponent()->Base_velocity()); }

    /// Updates the direction, and returns the speed for this step.
    float Steer() {
        if (auto* track = mEntity.bulletTrackComponent()) updateTrackBulletTargetAndVelocity(*track);
        else if (Is(PVEBulletType::Around)) updateAroundBulletForward();
        else if (Is(PVEBulletType::Spike)) updateSpikeBulletVelocity();
        else if (auto* flight = mEntity.bulletBounceComponent()) return updateBounceBulletForward(*flight);
        else if (auto* charge = mEntity.bulletChargeMissibleComponent()) return updateChargeMissibleBullet(*charge);
        return mBullet.bulletSpeed;
    }

    /// Keeps a bullet that circles around its owner within its maximum distance, and others from flying past their
    /// `targetPos`.
    Vector3 ClampToLeg(Vector3 next) const {
        if (Is(PVEBulletType::Around)) {
            const Vector3 hub = AtHeight(mCentre, mBullet.Position().y);
            return hub + ClampMagnitude(next - hub, mBullet.maxDis);
        }
        const Vector3 direction = mBullet.Direction(), &end = mBullet.targetPos;
        const auto clamp = [&](int axis) {
            next[axis] = direction[axis] >= 0 ? std::min(next[axis], end[axis]) : std::max(next[axis], end[axis]);
        };
        clamp(0);
        clamp(2);
        // A horizontal flight keeps its height. For a bouncing bullet, `targetPos` only contains the horizontal
        // position of the next bounce.
        const bool hasTargetHeight = direction.y != 0 && !Is(PVEBulletType::Bounce);
        if (hasTargetHeight) clamp(1);
        return next;
    }

    /// Returns whether the bullet lands in this step, or its lifetime is over.
    bool LandsOrExpires(const Vector3& next, float length) const {
        const bool isFalling = mBullet.Direction().y < 0;
        const bool expired = mBullet.lifeTime > mRow.bullet_exist_time;
        if (Is(PVEBulletType::Normal)) return isFalling && (MeetsGround(next, length) || expired);
        if (!Is(PVEBulletType::Spike)) return expired && mBullet.state != BulletState::Hang;
        const bool hasLanded = isFalling && Distance(next, mBullet.targetPos) <= kTurnDistance;
        if (hasLanded) mContainer.addExploadedTargetFilter(mBullet);
        return hasLanded;
    }

    bool MeetsGround(const Vector3& next, float length) const {
        Vector3 ground;
        const Vector3 above = mBullet.Position() + Vector3::Up() * length;
        return CheckVerticalCollision(above, -2 * length, ground) != HitSurface::Nothing && ground != Vector3() &&
               ground.y != next.y;
    }

    /// Turns the bullet towards its target, or searches for one. Meanwhile, a bullet without a target flies on.
    void updateTrackBulletTargetAndVelocity(BulletTrackComponent& track) {
        const bool hasTarget = track.target != EntityRef();
        if (!hasTarget && !SearchTarget(track)) return;
        const Vector3 direction = mBullet.Direction().Normalized();
        // Give the target up if it was destroyed, has died or was already hit.
        if (!IsWorthTracking(track.target.Get())) return clearTrackBulletTarget(track, direction);
        const Vector3 aim = AtHeight(PositionOf(*track.target), mBullet.Position().y);
        const Vector3 toward = aim - mBullet.Position();
        if (toward.Length() <= kArrivalDistance) return clearTrackBulletTarget(track, direction);
        if (Angle(direction, toward) <= 0.1f) return;
        mBullet.Head(toward.Normalized());
        mBullet.targetPos = aim;
    }

    /// Chooses the enemy that is nearest to the bullet. Returns false if there is none, or if the last search was too
    /// recent.
    bool SearchTarget(BulletTrackComponent& track) {
        // Search in every step until the bullet has had its first target, and after that only from time to time.
        const bool isFirstTarget = track.isInit;
        track.elapsedTime += mSeconds;
        if (track.elapsedTime < track.trackInterval && !isFirstTarget) return false;
        track.elapsedTime = 0;
        // The first bullet of the skill that searches in this step fills the list, and the others use it, too.
        auto& enemies = mContainer.tmpTargetList;
        if (enemies.empty()) FindTargetListBySkillRadius(mCentre, mBullet.maxDis, enemies);
        if (enemies.empty()) return false;
        const Vector3 position = mBullet.Position();
        track.target = std::ranges::min(
            enemies, {}, [&](const GameEntity* enemy) { return Distance(PositionOf(*enemy), position); });
        track.isInit = false;
        // The bullet may return to enemies that it has already hit.
        mBullet.ResetDamageRecord();
        return true;
    }

    bool IsWorthTracking(const GameEntity* target) const {
        return target && target->transformComponent() && target->stateComponent() && !HasState(*target, State::Dead) &&
               !mEntity.bulletDamagedRecordComponent()->CheckEntityIsDamaged(ActorIndex(*target));
    }

    /// Lets the bullet fly on to the edge of the circle around its owner.
    void clearTrackBulletTarget(BulletTrackComponent& track, const Vector3& direction) {
        track.target = nullptr;
        track.elapsedTime = 0;
        mBullet.Follow(FindRoundReboundIntersectionPoint(mCentre, mBullet.maxDis, mBullet.Position(), direction));

        // The point is usually straight ahead. But if the bullet has already left the circle, or the point was chosen
        // randomly, turn the bullet towards it. Otherwise, `ClampToLeg` would move the bullet there immediately.
        const Vector3 toward = mBullet.targetPos - mBullet.Position();
        const bool isAhead = toward.Length() <= kArrivalDistance || Angle(direction, toward) <= 1;
        if (!isAhead) mBullet.Head(toward.Normalized());
    }

    /// Moves the bullet away from its owner in a spiral, until it circles around the owner at the maximum distance. The
    /// direction is counterclockwise, seen from above.
    void updateAroundBulletForward() {
        mTransform.SetPosition(mBullet.Position() + mCentre - std::exchange(mBullet.nextFwd, mCentre));
        const Vector3 radial = Horizontal(mBullet.Position() - mCentre).Normalized();
        const Vector3 last = std::exchange(mBullet.lastRadial, radial);
        const bool passedForward = last.x > 0 && radial.x <= 0 && last.z + radial.z > 0;
        if (passedForward) mBullet.ResetDamageRecord();
        VelocityComponent& velocity = *mEntity.velocityComponent();
        velocity.SetBase_velocity((Vector3{-radial.z, 0, radial.x} + radial).Normalized());
        mBullet.targetPos = AtHeight(mCentre, mBullet.Position().y) + velocity.Base_velocity() * mBullet.maxDis;
    }

    float updateBounceBulletForward(BulletBounceComponent& flight) const {
        flight.curSpeed.y -= flight.gravity * mSeconds;
        mBullet.Head(flight.curSpeed.Normalized());
        return flight.curSpeed.Length();
    }

    /// Makes the bullet bounce. Returns false if there is nothing to bounce off.
    bool BounceOff(const Vector3& position) const {
        const Vector3 forward = mTransform.GetForward();
        // The bullet may already touch the surface, so start the ray behind it. If the bullet is rising, start only a
        // little behind it: farther back, the ray would start below the ground and hit the ground from underneath.
        constexpr float kLittle = 0.1f;
        const float back = forward.y > 0 ? std::min(mBullet.maxDis, kLittle) : mBullet.maxDis;
        const auto surface = ObstacleAhead(position - forward * back, forward, back + mBullet.maxDis);
        if (!surface) return false;
        const Vector3 direction = Reflect(forward, surface->normal.Normalized());
        // Without a wall ahead, the target is zero. The container then calculates where the bullet lands.
        const auto wall = ObstacleAhead(position, Horizontal(direction), mBullet.maxDis);
        const Vector3 target = wall ? wall->point : Vector3::Zero();
        mContainer.SetBounceBulletNewTarget(mKey, target, direction);
        return true;
    }

    /// At the highest point of the flight, lets the bullet fall to the ground.
    void updateSpikeBulletVelocity() {
        if (!mBullet.IsNearTarget(kTurnDistance)) return;
        Reverse();
        const auto ground = ObstacleAhead(mBullet.Position(), mBullet.Direction(), kMaxSpikeFall, true);
        mBullet.targetPos = ground ? ground->point : mEntity.bulletTurnBackComponent()->startPos;
    }

    /// Scales the bullet according to the distance that it has covered since it last turned. At the end of the way,
    /// sends it back. This repeats until the bullet's lifetime is over.
    void updateTurnBackBulletScaleAndVelocity() {
        BulletTurnBackComponent& turn = *mEntity.bulletTurnBackComponent();
        const float flown = Distance(mBullet.Position(), turn.startPos);
        const float part = turn.turnBackDis > 0 ? flown / turn.turnBackDis : 0;
        for (Transform* root : {mTransform.GetRoot(), mEntity.renderTransformComponent()->GetRoot()}) {
            if (root) root->SetLocalScale(LerpUnclamped(turn.startScale, turn.endScale, part));
        }
        if (turn.turnBackDis - flown >= kTurnDistance) return;
        Reverse();
        mBullet.targetPos = std::exchange(turn.startPos, mBullet.Position());
        mBullet.ResetDamageRecord();
    }

    float updateChargeMissibleBullet(BulletChargeMissibleComponent& charge) {
        if (mBullet.state != BulletState::Hang) return mBullet.bulletSpeed;
        if (Time::RealtimeSinceStartup() < charge.shootTimestamp) {
            Hold(charge);
            return 0;
        }
        Release(charge);
        return mBullet.bulletSpeed;
    }

    /// Keeps the charging missile next to its owner.
    void Hold(const BulletChargeMissibleComponent& charge) const {
        const GameEntity* owner = FindEntity(static_cast<int64_t>(mBullet.ownIdex));
        const Transform* root = owner && owner->transformComponent() ? owner->transformComponent()->GetRoot() : nullptr;
        const Vector3 point =
            root ? root->Position() + GetRealOffset(root, charge.muzzleOffset) : mCentre + charge.muzzleOffset;
        MoveTo(point);
        if (const SceneObject* mark = charge.alterObj.Get())
            mark->GetTransform().SetPosition(AtHeight(point, mark->GetTransform().Position().y));
        if (const SceneObject* glow = charge.loopEffectObj.Get()) glow->GetTransform().SetPosition(point);
    }

    /// Fires the charged missile.
    void Release(BulletChargeMissibleComponent& charge) {
        EffectHandle& markOnGround = charge.alterObj;
        if (markOnGround) {
            markOnGround.Remove();
            // These marks need the depth texture. Switch it off together with the last one.
            int32_t& marks = BattleValues().alterBulletCnt;
            --marks;
            if (marks == 0) Quality::Current().depthTexture = false;
        }

        const Vector3 position = mBullet.Position(), forward = mTransform.GetForward();
        const float range = mBullet.bulletSpeed * mRow.bullet_exist_time;
        // The time of the flight only counts from now on.
        mBullet.lifeTime = 0;
        mBullet.state = BulletState::Flying;
        mBullet.targetPos = position + forward * range;
        SkillEffects::ShowEffect(mRow.bullet_fire_gfx, position);
        const bool slidesAlongWalls = charge.bUsePhysics;
        if (slidesAlongWalls) mBullet.Follow(GetChargeMissibleTurnPos(forward, position, range));
        charge.EndCharging();
    }

    /// Turns a missile that has reached a wall, so that it flies along this wall.
    void SlideAlongWall() {
        const auto* charge = mEntity.bulletChargeMissibleComponent();
        if (!charge || !charge->bUsePhysics || mBullet.state == BulletState::Hang) return;
        if (!mBullet.IsNearTarget(mRow.bullet_radius / 2)) return;
        mBullet.Head(mBullet.nextFwd.Normalized());
        const float range = mBullet.bulletSpeed * (mRow.bullet_exist_time - mBullet.lifeTime);
        mBullet.Follow(GetChargeMissibleTurnPos(mBullet.nextFwd, mBullet.Position(), range));
    }

    PVE2BulletContainer& mContainer;
    const uint32_t mKey;
    PVE2BulletRenderData& mBullet;
    GameEntity& mEntity;
    TransformComponent& mTransform;
    const PbProtocol::BulletInfosData& mRow;
    const Vector3 mCentre;
    const float mSeconds = Time::FixedDeltaTime();
};

void PVE2BulletContainer::UpdateBulletPos(const Vector3& centerPos) {
    tmpTargetList.clear();
    for (auto& [key, bullet] : bulletList) {
        if (bullet.state == BulletState::Exploded || bullet.state == BulletState::Skip) continue;
        if (bullet.entity && Flight(*this, key, bullet, centerPos).Step()) continue;
        bullet.state = BulletState::Exploded;
        AddExplodedBullet(key);
    }
}

}  // namespace Quillory
