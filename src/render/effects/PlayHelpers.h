#pragma once

#include "engine/base/Delegate.h"

namespace Quillory {

class Animation;
class SceneObject;
class ScriptFunction;

// Starts and stops what plays on an object. Without the object, its player or the clip, nothing happens.

/// Plays the clip from its start; the callback comes `delayOffset` seconds ahead of its end, even if the object is gone
/// by then. With `isDestroy` the object goes when the clip has played once.
void PlayAnimation(Animation* animation, const std::string& animationName, const OwnedDelegate<void()>& callback,
                   float delayOffset, bool isDestroy);
/// Plays the clip from its start, with a function of the scripts as the callback.
void PlayAnimationLua(Animation* animation, const std::string& name, const ScriptFunction& function, float offsetTime,
                      bool isDestroy);
/// Plays the default clip of the object.
void PlayAnimation(SceneObject* animationObj);
/// Plays the clip once, in place of all others.
void PlayAnimtion(Animation* anim, const std::string& animname);

/// These four show one moment of a clip.
void PlayAnimByFirstFrame(Animation* anim, const std::string& clipname);
void PlayAnimLastFrame(Animation* anim, const std::string& animname);
void PlayAnimLastFrameWithStopOther(Animation* anim, const std::string& animname);
void SampleAnimState(Animation* anim, const std::string& animname, float time);

/// Plays all particle systems at and below the object; with `bLayer` or an offset, sorted with the canvas it lies on.
void PlayParticle(SceneObject* particle, bool bLayer);
void PlayParticle(SceneObject* particle, int32_t offset);
void StopParticle(SceneObject* particle);

/// Has the sound that belongs to the object's animation played.
void PlaySoundByUserCall(SceneObject* object);

void PlayDirector(SceneObject* object);
void StopDirector(SceneObject* object);

}  // namespace Quillory
