#pragma once

#include <span>

#include "engine/content/EnumNames.h"
#include "engine/ragdoll/Muscle.h"

namespace Quillory {

class Animator;
class RagdollBehaviour;
class RagdollRig;
struct BonePlace;

enum class RagdollMode {
    /// The physics moves the bodies, and they pose the bones.
    Active,
    /// The bodies go with the animation; queries find them.
    Kinematic,
    /// The colliders are off.
    Disabled,
};
ENUM_NAMES(RagdollMode, "active", "kinematic", "disabled")

/// Lets a rig of bodies follow an animated character, the target, and puts the rig's pose back onto it. Target, bodies
/// and behaviours lie side by side below one object. While it is switched off the bones keep their last pose.
class Ragdoll final : public Component {
public:
    Ragdoll();
    ~Ragdoll() override;

    // From 0 to 1.
    /// Pulls the bodies to the animated places.
    float pinWeight = 1;
    /// Turns the joints to the animated angles.
    float muscleWeight = 1;
    /// How much of the rig's pose the bones show.
    float mappingWeight = 1;
    /// In seconds: into the active mode and out of it.
    float blendTime = 0.1f;
    /// In seconds: until the muscles of a killed one are limp.
    float killDuration = 1;

    FIELDS(Ragdoll, mTargetRoot, mMuscles, mMode, pinWeight, muscleWeight, mappingWeight, blendTime, killDuration)

    /// For one that is made in code. The present pose counts as that of the template.
    void SetUp(Transform& targetRoot, std::vector<Muscle> muscles);
    /// False, and it does nothing, when it is not set up or has lost a part.
    bool IsWhole() const;
    Transform* TargetRoot() const { return mTargetRoot.Get(); }
    Animator* TargetAnimator() const;
    /// The first is the root, such as the hips.
    std::span<Muscle> Muscles() { return mMuscles; }
    /// Where the animation wants the body of that muscle.
    Vector3 GoalOf(size_t muscle) const;
    const std::vector<Ref<RagdollBehaviour>>& Behaviours();

    RagdollMode Mode() const { return mMode; }
    /// Takes the blend time.
    void SetMode(RagdollMode mode);
    void DisableImmediately();
    /// Whether the physics moves it: by its mode, for a behaviour that forces it, or until it has blended out.
    bool IsActive() const;
    bool IsSwitchingMode() const { return mBlend != (WantsActive() ? 1 : 0); }
    /// Also while it is dying.
    bool IsBlending() const { return IsSwitchingMode() || (!mAlive && mLife > 0); }

    bool IsAlive() const { return mAlive; }
    /// The pins let go at once.
    void Kill();
    void Resurrect();
    /// Puts the target root there and stops the bodies. They keep their pose, or take the animated one.
    void Teleport(const Vector3& position, const Quaternion& rotation, bool moveToTarget);

    /// While active: lowers the muscle's pin multiplier by `unpin`, and that of the others by half as much for each
    /// joint between. The force, in newtons, acts for one fixed step.
    void Hit(size_t muscle, float unpin, const Vector3& force, const Vector3& position);
    /// A muscle that is cut off has neither joint nor pin.
    void SetConnected(size_t muscle, bool connected);

    /// With the multipliers and the death in it.
    float PinWeightOf(const Muscle& muscle) const;
    float MuscleWeightOf(const Muscle& muscle) const;

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void FixedUpdate() override;

private:
    friend class RagdollBehaviour;

    bool WantsActive() const;
    void ApplyMode();
    void Assemble();
    void Restart();
    /// That of the target stops with its death, or it would pose the corpse.
    void SwitchAnimator(bool on);
    void FindBehaviours();
    template <class Call>
    void Tell(const char* hook, Call&& call);

    /// Once a frame, after the animation.
    void Pose();
    void ReadAnimation();
    void Put(size_t muscle, const BonePlace& place);
    void PutOnGoals();
    void ShowBodies();

    Ref<Transform> mTargetRoot;
    std::vector<Muscle> mMuscles;
    RagdollMode mMode = RagdollMode::Active;
    std::unique_ptr<RagdollRig> mRig;
    std::vector<Ref<RagdollBehaviour>> mBehaviours;
    /// How far it has blended into the active mode, and what is left of its muscles' strength.
    float mBlend = 0, mLife = 1;
    bool mAlive = true;
    bool mWasEnabled = false;
};

/// Beside the body of a muscle: what a hit on that body is handed to.
class MuscleHitReceiver final : public Component {
public:
    /// See `Ragdoll::Hit`. The ragdoll adds one to each of its bodies.
    void Hit(float unpin, const Vector3& force, const Vector3& position);

private:
    friend class Ragdoll;

    Ref<Ragdoll> mRagdoll;
    size_t mMuscle = 0;
};

}  // namespace Quillory
