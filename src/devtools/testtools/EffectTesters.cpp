#include "battle/effects/EffectCtrl.h"
#include "core/managers/GlobalConst.h"
#include "devtools/testtools/PickAt.h"
#include "engine/content/AssetRef.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "render/effects/GlobalParticlePoolManager.h"
#include "render/effects/MotionCurve.h"

// Components that play a single effect in a scene without the launcher. Their methods are called by messages or
// buttons.

namespace Quillory::TestTools {

/// Base class that plays effects at high quality. Each playback starts from the object's original position.
class EffectTester : public Component {
protected:
    void Start() override {
        Runtime::State<GlobalConst>().CurQuality = QualityEnum::HIGH;
        if (!GlobalParticlePoolManager::Instance()) GlobalParticlePoolManager::CreateSingleton();
        RememberStart();
    }

    void RememberStart() {
        if (!mFirstPose) mFirstPose = {GetTransform().Position(), GetTransform().Rotation()};
    }
    void ReturnToStart() {
        RememberStart();
        GetTransform().SetPositionAndRotation(mFirstPose->first, mFirstPose->second);
    }

    /// Replaces `instance` with a new copy of the template, and starts it. The copy becomes a child of this object.
    void Replace(Ref<SceneObject>& instance, const AssetRef<ObjectTemplate>& source) {
        if (instance) instance->Destroy();
        instance = source ? &source->Instantiate(&GetTransform()) : nullptr;
        if (!instance) return;
        instance->GetTransform().SetLocalPosition({});
        StartEffect(*instance);
    }
    void StartEffect(const SceneObject& instance) {
        mEffect = instance.GetComponent<EffectCtrl>();
        if (mEffect) mEffect->Play();
    }

    /// Moves towards the target, and returns the distance before the move. If the target is at most half a metre away,
    /// returns nullopt without moving.
    std::optional<float> FlyTowards(const SceneObject& target, float speed) {
        const Vector3 from = GetTransform().Position(), to = target.GetTransform().Position();
        if (Distance(from, to) <= 0.5f) return std::nullopt;
        GetTransform().SetPosition(MoveTowards(from, to, speed * Time::DeltaTime()));
        GetTransform().SetForward(to - from);
        return Distance(from, to);
    }

    /// The most recently started effect.
    Ref<EffectCtrl> mEffect;

private:
    std::optional<std::pair<Vector3, Quaternion>> mFirstPose;
};

class CustomEmitterTest final : public EffectTester {
public:
    AssetRef<ObjectTemplate> BulletPrefab_;
    FIELDS(CustomEmitterTest, BulletPrefab_)

    void PlayGfx() {
        ReturnToStart();
        Replace(mInstance, BulletPrefab_);
    }
    METHODS(CustomEmitterTest, PlayGfx)

private:
    Ref<SceneObject> mInstance;
};

/// Makes a bullet fly to a target, or places it on a surface.
class BulletTest final : public EffectTester {
public:
    /// `BulletPrefab` has batched emitters, `GfxBulletPrefab` is a plain effect.
    AssetRef<ObjectTemplate> BulletPrefab, GfxBulletPrefab;
    bool bStaticPlace = false;
    bool bPlayEmitter = false;
    Vector3 HitRayDir = Vector3::Down();
    Ref<SceneObject> StaticPlacePoint, Target;
    float Speed = 40;
    FIELDS(BulletTest, BulletPrefab, GfxBulletPrefab, bStaticPlace, bPlayEmitter, HitRayDir, StaticPlacePoint, Target,
           Speed)

    void PlayGfx() {
        if (mInstance) mInstance->DestroyImmediate();
        ReturnToStart();
        Replace(mInstance, bPlayEmitter ? BulletPrefab : GfxBulletPrefab);
    }
    METHODS(BulletTest, PlayGfx)

protected:
    void Awake() override {
        Runtime::State<GlobalConst>().CurQuality = QualityEnum::HIGH;
        RememberStart();
    }
    void Update() override {
        if (!mInstance) return;
        if (bStaticPlace && StaticPlacePoint && !bCheckHit) Place();
        if (bStaticPlace || !Target) return;
        const auto distance = FlyTowards(*Target, Speed);
        if (distance && mEffect) mEffect->UpdateEmitParams(Speed, *distance);
    }

private:
    void Place() {
        RaycastHit hit;
        bCheckHit = Physics::Raycast(StaticPlacePoint->GetTransform().Position(), HitRayDir, 1000,
                                     {DefaultRaycastLayers()}, &hit);
        if (!bCheckHit) return;
        GetTransform().SetForward(hit.normal);
        GetTransform().SetPosition(hit.point + hit.normal * 0.1f);
        StartEffect(*mInstance);
    }

    Ref<SceneObject> mInstance;
    bool bCheckHit = false;
};

/// Makes a bullet fly to a target, with a muzzle flash at the start.
class BulletTest_GFX final : public EffectTester {
public:
    Ref<SceneObject> Target_;
    AssetRef<ObjectTemplate> BulletPrefab_, GunFirePrefab_;
    float Speed = 40;
    FIELDS(BulletTest_GFX, Target_, BulletPrefab_, GunFirePrefab_, Speed)

    /// Restarts the shot: creates a new bullet and, if there is a template for it, a muzzle flash. `Update` then moves
    /// this object to the target, together with the bullet.
    void PlayGfx() {
        if (mFlash) mFlash->Destroy();
        ReturnToStart();
        Replace(mBullet, BulletPrefab_);
        if (!GunFirePrefab_) return;
        mFlash = &GunFirePrefab_->Instantiate();
        const Vector3 direction = Target_->GetTransform().Position() - GetTransform().Position();
        mFlash->GetTransform().SetPosition(GetTransform().Position());
        mFlash->GetTransform().SetForward(direction);
        Target_->GetTransform().SetForward(direction);
        StartEffect(*mFlash);
    }
    METHODS(BulletTest_GFX, PlayGfx)

protected:
    void Update() override {
        if (mBullet && Target_) FlyTowards(*Target_, Speed);
    }

private:
    Ref<SceneObject> mBullet, mFlash;
};

/// Makes a ball fly to a target along an arc.
class TestEnergyBallMotionFX final : public Component {
public:
    AssetRef<ObjectTemplate> GfxPrefab_BallEntity;
    Ref<Transform> targetEntity, ballDummyEntity;
    Vector3 ballStartOffset;
    Vector3 ballScale = Vector3::One();
    /// The ball arrives `fHeightOffset` metres above the target. After the fraction `fMidWayValue` of the distance, it
    /// is `fHeightOffset` metres above the straight line between start and end.
    float fMidWayValue = 0.5f, fHeightOffset = 1;
    float motionTime = 1;
    FIELDS(TestEnergyBallMotionFX, GfxPrefab_BallEntity, targetEntity, ballDummyEntity, ballStartOffset, ballScale,
           fMidWayValue, fHeightOffset, motionTime)

    void PlayMotionGFX() {
        if (ballInstance) ballInstance->Destroy();
        ballInstance = &GfxPrefab_BallEntity->Instantiate();
        if (auto* effect = ballInstance->GetComponentInChildren<EffectCtrl>()) effect->Play();
        Transform& ball = ballInstance->GetTransform();
        ball.SetPosition(ballDummyEntity->Position() + ballStartOffset);
        ball.SetLocalScale(ballScale);
        bStartMotion = true;
        GfxCurve1.InitCurve(*targetEntity, ball, fHeightOffset, fMidWayValue, fHeightOffset, motionTime);
    }
    METHODS(TestEnergyBallMotionFX, PlayMotionGFX)

protected:
    void Update() override {
        if (ballInstance && bStartMotion) bStartMotion = GfxCurve1.MoveTargetOnCurve(Time::DeltaTime());
    }

private:
    MotionCurve GfxCurve1;
    Ref<SceneObject> ballInstance;
    bool bStartMotion = false;
};

REGISTER_COMPONENT(CustomEmitterTest)
REGISTER_COMPONENT(BulletTest)
REGISTER_COMPONENT(BulletTest_GFX)
REGISTER_COMPONENT(TestEnergyBallMotionFX)

}  // namespace Quillory::TestTools
