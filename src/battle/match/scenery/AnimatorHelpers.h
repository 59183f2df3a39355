#pragma once

#include "engine/animation/Animator.h"

namespace Quillory {

/// Starts an animator state at a random time, so that identical objects in a scene don't move in sync.
class RandomPlayAnimation final : public Component {
public:
    /// The animator that plays the state. If null, the object's own animator is used.
    Ref<Animator> animator;
    std::string stateName = "S_Ice_Boat_01";
    /// Range of the random start time, as fractions of the duration of the animator state.
    float starTime = 0, endTime = 0.9f;

    FIELDS(RandomPlayAnimation, animator, stateName, starTime, endTime)

protected:
    void Start() override;
};

/// Makes an idle model play a rest animation from time to time.
class ActorAnimatorHelp final : public Component {
public:
    /// The rest animations are enabled if this is 1 or 2.
    int32_t m_EnableRandom = 0;
    /// The rest animation is played after a random number of checks within this range. Each check tests whether the
    /// animator is in the state "idle", and is only counted if it is.
    int32_t m_IdleMinValue = 3, m_IdleMaxValue = 10;
    /// Interval at which the animator's state is checked, in seconds of real time.
    float m_UpdateInternal = 1;

    FIELDS(ActorAnimatorHelp, m_EnableRandom, m_IdleMinValue, m_IdleMaxValue, m_UpdateInternal)

    /// Returns the object's helper, and adds one if necessary.
    static ActorAnimatorHelp& AddComponent(SceneObject& object);
    void TriggerAnimator();

protected:
    void Start() override;
    void Update() override;

private:
    /// Plays the rest animation, and chooses when to play it again.
    void PlayRestAnimation();

    Ref<Animator> m_Animator;
    /// Real time of the last check.
    double m_LastUpdate = 0;
    /// Number of checks until the next rest animation.
    int32_t m_RandomToPlayIdle = 0;
};

/// Lets signals of a timeline set parameters of the bound animator.
class TimelineAnimatorSignalManager final : public Component {
public:
    Ref<Animator> animator;

    void BindAnimator(Animator* bound) { animator = bound; }
    void SetAnimatorIntParam_1(const std::string& parameterName);
    void SetAnimatorIntParam_0(const std::string& parameterName);
    void SetAnimatorBoolParam_True(const std::string& parameterName);
    void SetAnimatorBoolParam_False(const std::string& parameterName);

    FIELDS(TimelineAnimatorSignalManager, animator)
    METHODS(TimelineAnimatorSignalManager, SetAnimatorIntParam_1, SetAnimatorIntParam_0, SetAnimatorBoolParam_True,
            SetAnimatorBoolParam_False)
};

}  // namespace Quillory
