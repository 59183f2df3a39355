#pragma once

#include "engine/animation/Animation.h"

namespace Quillory {

class ParticleSystem;

/// Lets its object flicker: each frame it stands 0 or 1 behind its first place, along x and along z.
class RandomPosChange final : public Component {
protected:
    void Start() override { kOriginalPos = GetTransform().LocalPosition(); }
    void Update() override;

private:
    Vector3 kOriginalPos;
};

/// Plays animations one after another. Its times are milliseconds.
class AnimationControl final : public Component {
public:
    struct Anim {
        Ref<Animation> Animations;
        float DelayTime = 0;

        FIELDS(Anim, Animations, DelayTime)
    };

    /// The animations and their delays, by rising delay.
    std::vector<Anim> anim;
    bool playerAwake = false;

    FIELDS(AnimationControl, anim, playerAwake)
    METHODS(AnimationControl, Play, PlayByTime)

    /// Plays from the entry of that number, counted from 1; 0 goes on where it stands.
    void Play(int32_t v);
    void PlayByTime(float time);

protected:
    void Awake() override { enable = playerAwake; }
    void Update() override;

private:
    size_t index = 0;
    float timemark = 0;
    bool enable = false;
};

/// Holds the speeds of a rotation for others to read; it turns nothing itself.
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

// For previews. While the game runs they simply play, and nobody is called back.
namespace AnimationExtensions {
void PlayInEditor(Animation& animation, const Delegate<void()>& onComplete = {});
}
namespace ParticlesExtensions {
void PlayInEditor(ParticleSystem& system, bool withChildren, const Delegate<void()>& onComplete = {});
}

}  // namespace Quillory
