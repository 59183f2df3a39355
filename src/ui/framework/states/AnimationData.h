#pragma once

#include "engine/animation/Animation.h"
#include "engine/content/EnumNames.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

class ParticleSystem;

enum class AnimationDataType { EAnimation, EParticleSystem };
ENUM_NAMES(AnimationDataType, "animation", "particles")

enum class AnimationOperationType { OPEN, CLOSE };
ENUM_NAMES(AnimationOperationType, "open", "close")

/// One entry of an `AnimationOperation`: a clip or a particle effect, with its own delay and speed.
class AnimationData final : public Component {
public:
    AnimationDataType animationDataType = AnimationDataType::EAnimation;
    AnimationOperationType animationOperationType = AnimationOperationType::OPEN;
    /// The object to which `scale` and `rotation` are applied. The clip only plays while this object is active.
    Ref<SceneObject> animationObject;
    ClipRef animationClip;
    Ref<Animation> animationPlay;
    /// Path of a particle effect's object template. One copy of the effect is created as a child of this object.
    std::string particleAsset;
    float delayTime = 0;
    float speed = 1;
    /// Whether the entry restarts whenever it ends. If so, the whole sequence never ends.
    bool looping = false;
    Vector3 position = Vector3::One();
    Vector3 scale = Vector3::One();
    Vector3 rotation;
    /// The animation state to play. If empty, uses the name of `animationClip`.
    std::string clipName;
    /// Initial opacity of the object's canvas group. A negative value leaves the opacity unchanged.
    float alpha = 1;
    /// Whether an opening animation starts from the object's original position.
    bool resetPos = true;
    /// Sorting order of the particles relative to their canvas.
    int32_t sortingOrderOffset = 0;
    std::vector<Ref<ParticleSystem>> particlesList;

    static const FieldList& Fields();

    /// Moves the object to the position, scale, rotation and opacity with which the entry starts.
    void Init();
    /// Starts the clip or particle effect if its delay has passed. Does nothing if it has already been started.
    /// `passTime` is the time in seconds since the sequence started. The other two values are the sequence's speed and
    /// delay.
    void Play(float passTime, float controlSpeed, float controlDelay);
    /// Returns whether the entry has ended. If a looping entry has ended, makes it restart, and returns false.
    bool isStop();
    /// Stops the entry, so that `Play` can start it again.
    void Reset();

protected:
    void Awake() override;

private:
    void InitParticles();
    void PlayClip(float clipSpeed);
    /// Returns the name of the animation state to play; empty if there is nothing to play.
    const std::string& StateName();

    /// Whether `Play` has started the entry.
    bool isPlayed = false;
    /// The copy of the particle effect.
    Ref<SceneObject> particleObj;
    std::shared_ptr<const ObjectTemplate> mParticleTemplate;
    /// The object's original position: its anchored position when it was created.
    Vector2 orign2;
};

}  // namespace Quillory
