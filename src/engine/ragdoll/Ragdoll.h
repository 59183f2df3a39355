#pragma once

#include <span>

#include "engine/content/EnumNames.h"
#include "engine/ragdoll/Muscle.h"

namespace Quillory {

class Animator;
class RagdollBehaviour;
class RagdollRig;
struct BonePose;

enum class RagdollMode {
    /// The bodies are simulated, and the bones follow them.
    Active,
    /// The bodies follow the animation exactly. Raycasts can hit them.
    Kinematic,
    /// The colliders are disabled.
    Disabled,
};
ENUM_NAMES(RagdollMode, "active", "kinematic", "disabled")

/// Makes a rig of physics bodies follow an animated character (the target), and applies the rig's pose to that
/// character's bones. The target, the rig and the behaviours are children of the same object. While the ragdoll is
/// disabled, the bones keep their last pose.
class Ragdoll final : public Component {
public:
    Ragdoll();
    ~Ragdoll() override;

    /// How strongly the bodies are pulled towards their animated positions and rotations, from 0 to 1. This pull is
    /// called a pin.
    float pinWeight = 1;
    /// How strongly the muscles turn the joints towards their animated angles, from 0 to 1.
    float muscleWeight = 1;
    /// How closely the bones of the model follow the bodies: from 0 (only the animation) to 1 (only the bodies).
    float mappingWeight = 1;
    /// Duration of the transition between the animation and the simulation, in seconds.
    float blendTime = 0.1f;
    /// Seconds until a killed ragdoll is completely limp.
    float killDuration = 1;

    FIELDS(Ragdoll, mTargetRoot, mMuscles, mMode, pinWeight, muscleWeight, mappingWeight, blendTime, killDuration)

    /// Sets up a ragdoll that was created in code. Its current pose is the initial pose of the joints.
    void SetUp(Transform& targetRoot, std::vector<Muscle> muscles);
    /// Returns false if the ragdoll wasn't set up, or if one of its parts was destroyed. In that case, the ragdoll does
    /// nothing.
    bool IsValid() const;
    Transform* TargetRoot() const { return mTargetRoot.Get(); }
    Animator* TargetAnimator() const;
    /// The first muscle is the root, such as the hips.
    std::span<Muscle> Muscles() { return mMuscles; }
    /// Returns the position that the muscle's body has in the animation.
    Vector3 GoalOf(size_t muscle) const;
    const std::vector<Ref<RagdollBehaviour>>& Behaviours();

    RagdollMode Mode() const { return mMode; }
    /// Sets the mode. The transition to or from the active mode takes `blendTime` seconds.
    void SetMode(RagdollMode mode);
    void DisableImmediately();
    /// Returns whether the bodies are simulated: in the active mode, while a behaviour sets `forceActive`, and during
    /// the transition back to the animation.
    bool IsActive() const;
    bool IsSwitchingMode() const { return mBlend != (WantsActive() ? 1 : 0); }
    /// Returns whether the ragdoll is switching its mode, or was killed and is still going limp.
    bool IsBlending() const { return IsSwitchingMode() || (!mAlive && mStrength > 0); }

    bool IsAlive() const { return mAlive; }
    /// Kills the ragdoll. The bodies are no longer pulled towards their animated positions, and the muscles go limp
    /// within `killDuration` seconds.
    void Kill();
    void Resurrect();
    /// Moves the animated character to a new position, together with all bodies, and stops the bodies. If
    /// `moveToTarget` is true, the bodies take on their animated pose; otherwise, they keep their current one.
    void Teleport(const Vector3& position, const Quaternion& rotation, bool moveToTarget);

    /// Lowers the `pinWeightMlp` of a muscle by `unpin`. The other muscles are affected, too, but each joint in between
    /// halves the effect. Also pushes the muscle with a force in newtons for one fixed step. Does nothing unless the
    /// ragdoll is active.
    void Hit(size_t muscle, float unpin, const Vector3& force, const Vector3& position);
    /// Connects or disconnects a muscle. The body of a disconnected muscle has no joint, and isn't pulled towards its
    /// animated position.
    void SetConnected(size_t muscle, bool connected);

    /// `PinWeightOf` and `MuscleWeightOf` return the effective weights, which include the muscle's multiplier and the
    /// loss of strength after death.
    float PinWeightOf(const Muscle& muscle) const;
    float MuscleWeightOf(const Muscle& muscle) const;

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void FixedUpdate() override;

private:
    friend class RagdollBehaviour;

    /// Returns whether the bodies should be simulated, because of the mode or of a behaviour. `IsActive` returns
    /// whether they are. The difference is the transition, during which `mBlend` changes.
    bool WantsActive() const;
    /// Starts or ends the simulation, and enables or disables the colliders, depending on the mode and `mBlend`.
    void ApplyMode();
    /// Checks the muscles and creates `mRig`.
    void Assemble();
    /// Places the bodies in the animated pose, and applies the mode without a transition.
    void Restart();
    /// Reduces the strength of a killed ragdoll, until it is limp.
    void GoLimp(float seconds);
    /// Enables or disables the target's animator. It is disabled when a killed ragdoll has gone limp or is disabled, so
    /// that it doesn't animate the corpse.
    void SetAnimatorEnabled(bool on);
    void FindBehaviours();
    template <class Call>
    void Notify(const char* hook, Call&& call);

    /// Called once per frame, after the animators have moved the bones.
    void Pose();
    /// Gives the bones their animated pose again, and calculates the goals of all bodies from it.
    void ReadAnimation();
    /// Teleports a body and stops it.
    void PlaceBody(size_t muscle, const BonePose& pose);
    void PlaceBodiesAtGoals();
    /// Moves the bones of the visible character to the simulated bodies. Where the mapping weights are less than 1, the
    /// bones stay closer to the animation.
    void ShowBodies();

    Ref<Transform> mTargetRoot;
    std::vector<Muscle> mMuscles;
    RagdollMode mMode = RagdollMode::Active;
    std::unique_ptr<RagdollRig> mRig;
    std::vector<Ref<RagdollBehaviour>> mBehaviours;
    /// Progress of the blend into the active mode, from 0 to 1.
    float mBlend = 0;
    /// Remaining strength of the muscles, from 0 to 1. Decreases after the ragdoll was killed.
    float mStrength = 1;
    bool mAlive = true;
    /// Whether `OnEnable` has been called before.
    bool mWasEnabled = false;
};

/// Passes hits on a body to its ragdoll. The ragdoll adds this component to each of its bodies.
class MuscleHitReceiver final : public Component {
public:
    /// Calls `Ragdoll::Hit` for the muscle that this body belongs to.
    void Hit(float unpin, const Vector3& force, const Vector3& position);

private:
    friend class Ragdoll;

    Ref<Ragdoll> mRagdoll;
    size_t mMuscle = 0;
};

}  // namespace Quillory
