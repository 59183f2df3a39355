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
    /// The object that gets `scale` and `rotation`; the clip plays only while it is active.
    Ref<SceneObject> animationObject;
    ClipRef animationClip;
    Ref<Animation> animationPlay;
    /// The template of the particles, made once below the entry.
    std::string particleAsset;
    float delayTime = 0;
    float speed = 1;
    /// Whether the entry starts again at its end, so that its sequence never ends.
    bool looping = false;
    Vector3 position = Vector3::One();
    Vector3 scale = Vector3::One();
    Vector3 rotation;
    /// The animation's state to play; empty for that of the clip.
    std::string clipName;
    /// The opacity of the own canvas group at the start; below 0 leaves it.
    float alpha = 1;
    /// Whether an opening entry goes back to where it was made.
    bool resetPos = true;
    /// How far the particles are sorted above their canvas.
    int32_t sortingOrderOffset = 0;
    std::vector<Ref<ParticleSystem>> particlesList;

    static const FieldList& Fields();

    void Init();
    /// Starts the entry once the sequence's clock has come to its delay.
    void Play(float passTime, float controlSpeed, float controlDelay);
    bool isStop();
    void Reset();

protected:
    void Awake() override;

private:
    void InitParticles();
    void PlayClip(float clipSpeed);
    const std::string& StateName();

    bool isPlayed = false;
    Ref<SceneObject> particleObj;
    std::shared_ptr<const ObjectTemplate> mParticleTemplate;
    Vector2 orign2;
};

}  // namespace Quillory
