#pragma once

#include "engine/animation/Animator.h"

namespace Quillory {

/// Starts a state at a random point, so that equal things of a scene do not move as one.
class RandomPlayAnimation final : public Component {
public:
    /// The animator that plays the state; without one, that of the object.
    Ref<Animator> animator;
    std::string stateName = "S_Ice_Boat_01";
    /// The limits of the random point, in lengths of the state.
    float starTime = 0, endTime = 0.9f;

    FIELDS(RandomPlayAnimation, animator, stateName, starTime, endTime)

protected:
    void Start() override;
};

/// Lets a model that stands idle take a rest now and then.
class ActorAnimatorHelp final : public Component {
public:
    /// Whether the model takes rests: 1 and 2 switch them on.
    int32_t m_EnableRandom = 0;
    /// Checks in the state "idle" from one rest to the next, least and most; and the seconds of real time between two.
    int32_t m_IdleMinValue = 3, m_IdleMaxValue = 10;
    float m_UpdateInternal = 1;

    FIELDS(ActorAnimatorHelp, m_EnableRandom, m_IdleMinValue, m_IdleMaxValue, m_UpdateInternal)

    /// The helper on the object, made when it has none.
    static ActorAnimatorHelp& AddComponent(SceneObject& object);
    void TriggerAnimator();

protected:
    void Start() override;
    void Update() override;

private:
    void Rest();

    Ref<Animator> m_Animator;
    double m_LastUpdate = 0;
    int32_t m_RandomToPlayIdle = 0;
};

/// Turns the signals of a timeline into parameters of an animator, once one is bound.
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
