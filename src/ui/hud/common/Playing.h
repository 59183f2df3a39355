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
/// Stops the opposite, which would else have the last word.
void PlayInstead(const Ref<PlayableDirector>& played, const Ref<PlayableDirector>& stopped);
void Replay(Animation* animation);

void Open(const Ref<AnimationOperation>& animation);
void Close(const Ref<AnimationOperation>& animation);
/// A window's routine: one of the two, to its end.
Routine PlayThrough(Ref<AnimationOperation> animation, bool opens);

/// Each stops the other.
void Open(const Ref<TimelineOperation>& clips, const PlayableDirector::Listener& onEnd = {});
void Close(const Ref<TimelineOperation>& clips, const PlayableDirector::Listener& onEnd = {});

/// `single` stops an earlier one of the same clip.
void PlaySound(int32_t clipId, bool single);
/// The clip that a row of the game config names, if there is one.
void PlayVoice(std::string_view configRow);

}  // namespace HudUtil

}  // namespace Quillory
