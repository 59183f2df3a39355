#pragma once

#include "engine/base/Delegate.h"

namespace Quillory {

class Animation;
class SceneObject;
class ScriptFunction;

// Functions that start and stop animations, particles, sounds and timelines. If an object, component or clip is
// missing, they do nothing.

/// Plays the clip from its start. Calls `callback` `delayOffset` seconds before the end, even if the object has been
/// destroyed by then. If `isDestroy` is true, destroys the object after the clip has played once.
void PlayAnimation(Animation* animation, const std::string& animationName, const OwnedDelegate<void()>& callback,
                   float delayOffset, bool isDestroy);
/// For scripts. Plays the clip from its start, and calls `function` `offsetTime` seconds before the end. If `isDestroy`
/// is true, destroys the object after the clip has played once.
void PlayAnimationLua(Animation* animation, const std::string& name, const ScriptFunction& function, float offsetTime,
                      bool isDestroy);
/// Plays the object's default clip from its start.
void PlayAnimation(SceneObject* animationObj);
/// Plays the clip once, and stops all others.
void PlayAnimtion(Animation* anim, const std::string& animname);

/// Shows the clip's first frame without playing the clip.
void PlayAnimByFirstFrame(Animation* anim, const std::string& clipname);
void PlayAnimLastFrame(Animation* anim, const std::string& animname);
void PlayAnimLastFrameWithStopOther(Animation* anim, const std::string& animname);
void SampleAnimState(Animation* anim, const std::string& animname, float time);

/// Plays all particle systems of the object and its children. If `bLayer` is true, they get the sorting order of the
/// object's canvas.
void PlayParticle(SceneObject* particle, bool bLayer);
/// Plays all particle systems of the object and its children. Their sorting order is that of the object's canvas plus
/// `offset`.
void PlayParticle(SceneObject* particle, int32_t offset);
void StopParticle(SceneObject* particle);

/// Plays the sound of the object's `animationAudio`.
void PlaySoundByUserCall(SceneObject* object);

void PlayDirector(SceneObject* object);
void StopDirector(SceneObject* object);

}  // namespace Quillory
