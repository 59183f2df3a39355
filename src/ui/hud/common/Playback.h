#pragma once

#include "engine/scene/Routine.h"
#include "engine/timeline/PlayableDirector.h"

namespace Quillory {

class Animation;
class AnimationOperation;
class TimelineOperation;

/// Plays the animations and sounds of battle windows. Missing ones are ignored.
namespace HudUtil {

void Play(const Ref<PlayableDirector>& director);
/// Plays one timeline and stops another one that moves the same objects. For example, plays the opening timeline of a
/// window and stops the closing one.
void PlayInstead(const Ref<PlayableDirector>& played, const Ref<PlayableDirector>& stopped);
void Replay(Animation* animation);

void PlayOpenAnimation(const Ref<AnimationOperation>& animation);
void PlayCloseAnimation(const Ref<AnimationOperation>& animation);
/// Plays the opening or closing animation, and waits until it has ended.
Routine PlayAndWait(Ref<AnimationOperation> animation, bool opens);

/// Plays the opening clips and stops the closing ones.
void PlayOpenAnimation(const Ref<TimelineOperation>& clips, const PlayableDirector::Listener& onEnd = {});
/// Plays the closing clips and stops the opening ones.
void PlayCloseAnimation(const Ref<TimelineOperation>& clips, const PlayableDirector::Listener& onEnd = {});

/// Plays a sound clip. If `single` is true, first stops the clip if it is already playing.
void PlaySound(int32_t clipId, bool single);
/// Plays a voice clip. Its ID is the value of the row `configRow` in the game config. Does nothing if there is no such
/// row.
void PlayVoice(std::string_view configRow);

}  // namespace HudUtil

}  // namespace Quillory
