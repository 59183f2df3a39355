#pragma once

#include <optional>

#include "ecs/world/BattleCallbacks.h"
#include "engine/animation/Animator.h"

namespace Quillory {

/// Animators of an actor's body and weapon. If an animator is missing, setters do nothing and getters return 0.
class AnimatorComponent final : public IComponent, public IBattleCallbacks {
public:
    static constexpr AnimatorId ANIMATOR_AXIS_X = "AxisX", ANIMATOR_AXIS_Z = "AxisZ";
    static constexpr AnimatorId ANIMATOR_MoveScale = "MoveScale", ANIMATOR_AttackFlag = "Fir";

    Ref<Animator> actorAnimator, weaponAnimator;
    /// Whether to play the landing animation as soon as the actor is on the ground.
    bool needland = false;
    /// Whether the walk animations stop while the actor is in the air.
    bool needGround = true;
    bool bHurt = true;

    /// A character that stands still plays a random idle animation with a number from 1 to `IdleRestMax` - 1. If
    /// `IdleRestMax` is 1, only animation 1 is played. If it is 0, none is played.
    int32_t IdleRestMax = 1;
    /// Seconds of standing still before an idle animation is played.
    float IdleDelay = 3;
    /// Game time at which the next idle animation starts; 0 if none is scheduled.
    double timeMark = 0;
    bool isResting = false;
    /// Whether the animator parameter "IdleRest" was last set to 0. Avoids setting it again in each frame.
    bool isZero = true;

    /// Looks up the body's animator on `root` and its descendants. Does nothing if `root` is null.
    void SetActorAnimator(const Transform* root);
    /// Uses the animator on `weaponRoot`. Doesn't search the children.
    void SetWeaponAnimator(const Transform* weaponRoot);
    /// Lets the animator of another model play the body's animations, while the actor is shown with that model. If
    /// `standIn` is null, the body's own animator plays them again. The new animator receives the current parameters.
    void SetStandIn(Animator* standIn);
    /// Resets the body animator's parameters, except for the speeds that depend on the weapon.
    void RebindActorAnimator();

    void SetBool(AnimatorId name, bool value);
    bool GetBool(AnimatorId name) const;
    void SetTrigger(AnimatorId name);
    void ResetTrigger(AnimatorId name);
    void SetFloat(AnimatorId name, float value);
    float GetFloat(AnimatorId name) const;
    /// Sets an integer parameter of the body animator, unless its current value is negative.
    void SetInteger(AnimatorId name, int32_t value);
    void SetWeaponBool(AnimatorId name, bool value);
    void SetWeaponInteger(AnimatorId name, int32_t value);
    void SetHurtAnimation(bool allowed) { bHurt = allowed; }

    int32_t GetLayerCount() const;
    bool GetIsCurrentAnimation(AnimatorId state, int32_t layer) const;
    /// Plays an animation from its start. For monsters, starts at a random point of the animation, so that a crowd
    /// doesn't move in step.
    void Play(AnimatorId state, int32_t layer);
    void Play(AnimatorId state, int32_t layer, float normalizedTime);

    /// Returns the controller of the body's own animator, even if a stand-in replaces that animator.
    std::shared_ptr<const AnimatorController> GetAnimatorController() const;
    /// Replaces the body's animator controller with the one in the template at `path`. Doesn't change a stand-in.
    void ChangeAnimatorController(const std::string& path);
    void ChangeAnimatorController(std::shared_ptr<const AnimatorController> controller);
    void PauseAnimator(bool pause);

    void OnGameOver(GameEntity& entity) override;
    void InternalDestroy() override { PauseAnimator(false); }

private:
    void ApplyWeaponSpeeds();

    /// The body's own animator. The same as `actorAnimator`, unless a stand-in replaces it there.
    Ref<Animator> mOwnAnimator;
    /// Speeds to restore when the two animators resume. Empty while the animators run.
    std::optional<float> m_actorSpeed, m_weaponSpeed;
};

}  // namespace Quillory
