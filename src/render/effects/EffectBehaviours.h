#pragma once

#include "engine/animation/Animation.h"

namespace Quillory {

class ParticleSystem;

/// Makes its object flicker by offsetting it from its initial position by -1 or 0 along x and z, randomly in each
/// frame.
class RandomPosChange final : public Component {
protected:
    void Start() override { kOriginalPos = GetTransform().LocalPosition(); }
    void Update() override;

private:
    Vector3 kOriginalPos;
};

/// Plays a list of animations, each after its own delay. All times are in milliseconds.
class AnimationControl final : public Component {
public:
    struct Anim {
        Ref<Animation> Animations;
        float DelayTime = 0;

        FIELDS(Anim, Animations, DelayTime)
    };

    /// Animations with their delays. They must be sorted by delay: an animation in the wrong place is never played, nor
    /// are those after it.
    std::vector<Anim> anim;
    bool playerAwake = false;

    FIELDS(AnimationControl, anim, playerAwake)
    METHODS(AnimationControl, Play, PlayByTime)

    /// Starts with animation number `v`, counting from 1. If `v` is 0, resumes at the current position.
    void Play(int32_t v);
    /// Starts with the first animation whose delay isn't shorter than `time`. If `time` is before the first delay or
    /// after the last one, the position in the list doesn't change.
    void PlayByTime(float time);

protected:
    void Awake() override { enable = playerAwake; }
    void Update() override;

private:
    /// The animation that is played next.
    size_t index = 0;
    /// Current time, to which the delays are compared.
    float timemark = 0;
    bool enable = false;
};

/// Stores rotation speeds for other code. Doesn't rotate anything itself.
class RepeatRotation final : public Component {
public:
    float rotSpeed_x = 0, rotSpeed_y = 0, rotSpeed_z = 0;
    bool left = true;
    bool enable = true;

    FIELDS(RepeatRotation, rotSpeed_x, rotSpeed_y, rotSpeed_z, left, enable)

protected:
    void Start() override { enable = true; }
    void OnDestroy() override { enable = false; }
};

// For previews. In the running game, these functions only start playing, and never call `onComplete`.
namespace AnimationExtensions {
void PlayInEditor(Animation& animation, const Delegate<void()>& onComplete = {});
}
namespace ParticlesExtensions {
void PlayInEditor(ParticleSystem& system, bool withChildren, const Delegate<void()>& onComplete = {});
}

}  // namespace Quillory
