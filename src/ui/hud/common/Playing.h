#pragma once

#include "engine/scene/Routine.h"
#include "engine/timeline/PlayableDirector.h"

namespace Quillory {

class Animation;
class AnimationOperation;
class TimelineOperation;

/// The animations and sounds of the battle's windows. Nothing happens for a missing one.
namespace HudUtil {

void Play(const Ref<PlayableDirector>& director);
/// Plays one timeline and stops its opposite, which would else have the last word.
void PlayInstead(const Ref<PlayableDirector>& played, const Ref<PlayableDirector>& stopped);
void Replay(Animation* animation);

void Open(const Ref<AnimationOperation>& animation);
void Close(const Ref<AnimationOperation>& animation);
/// A window's routine that plays the opening or the closing to its end.
Routine PlayThrough(Ref<AnimationOperation> animation, bool opens);

/// Play the clips of an opening and of a closing. Each stops the other.
void Open(const Ref<TimelineOperation>& clips, const PlayableDirector::Listener& onEnd = {});
void Close(const Ref<TimelineOperation>& clips, const PlayableDirector::Listener& onEnd = {});

/// Plays a sound clip; `single` stops an earlier one of the same clip.
void PlaySound(int32_t clipId, bool single);
/// Plays the clip that a row of the game config names, if there is one.
void PlayVoice(std::string_view configRow);

}  // namespace HudUtil

}  // namespace Quillory
