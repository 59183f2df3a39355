#pragma once

#include <optional>

#include "ecs/world/BattleTurns.h"
#include "engine/animation/Animator.h"

namespace Quillory {

/// The animators of an actor's body and weapon. Without the one that it needs, a call does nothing and answers 0.
class AnimatorComponent final : public IComponent, public IBattleTurns {
public:
    static constexpr AnimatorId ANIMATOR_AXIS_X = "AxisX", ANIMATOR_AXIS_Z = "AxisZ";
    static constexpr AnimatorId ANIMATOR_MoveScale = "MoveScale", ANIMATOR_AttackFlag = "Fir";

    Ref<Animator> actorAnimator, weaponAnimator;
    /// Whether the animation of a landing is due.
    bool needland = false;
    /// Whether the actor walks only on the ground.
    bool needGround = true;
    bool bHurt = true;

    /// After `IdleDelay` seconds of standing, one of the rests from 1 to below `IdleRestMax` plays.
    int32_t IdleRestMax = 1;
    float IdleDelay = 3;
    /// The game time of the next rest; 0 while none is due.
    double timeMark = 0;
    bool isResting = false;
    /// Whether the parameter "IdleRest" is known to be 0.
    bool isZero = true;

    /// Takes the first animator at or below the root for the body; none changes nothing.
    void SetActorAnimator(const Transform* root);
    /// Takes the animator of the root itself for the weapon.
    void SetWeaponAnimator(const Transform* weaponRoot);
    /// All parameters of the body go back to their first values, except the speeds that his weapon gives.
    void RebindActorAnimator();

    void SetBool(AnimatorId name, bool value);
    bool GetBool(AnimatorId name) const;
    void SetTrigger(AnimatorId name);
    void ResetTrigger(AnimatorId name);
    void SetFloat(AnimatorId name, float value);
    float GetFloat(AnimatorId name) const;
    /// Sets a parameter of the body. One below 0 is locked, and stays.
    void SetInteger(AnimatorId name, int32_t value);
    void SetWeaponBool(AnimatorId name, bool value);
    void SetWeaponInteger(AnimatorId name, int32_t value);
    void SetHurtAnimation(bool allowed) { bHurt = allowed; }

    int32_t GetLayerCount() const;
    bool GetIsCurrentAnimation(AnimatorId state, int32_t layer) const;
    /// Plays the state from its start; a monster's from anywhere, so that a crowd is not in step.
    void Play(AnimatorId state, int32_t layer);
    void Play(AnimatorId state, int32_t layer, float normalizedTime);

    /// Takes the controller of the animator in this template.
    void ChangeAnimatorController(const std::string& path);
    void ChangeAnimatorController(std::shared_ptr<const AnimatorController> controller);
    void PauseAnimator(bool pause);

    void OnGameOver(GameEntity& entity) override;
    void InternalDestroy() override { PauseAnimator(false); }

private:
    void ApplyWeaponSpeeds();

    /// The speeds of the two animators before the pause; none while they run.
    std::optional<float> m_actorSpeed, m_weaponSpeed;
};

}  // namespace Quillory
