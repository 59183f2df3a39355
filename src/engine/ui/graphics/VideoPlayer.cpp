/*
 * Invokes `onEnd` unless `Stop` came before `Update`.
 */
#include "engine/ui/graphics/VideoPlayer.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

void VideoPlayer::OnEnable() {
    if (playOnAwake) Play();
}

void VideoPlayer::Update() {
    // Clears the flag first, so a handler can call `Play` again.
    if (std::exchange(mPlaying, false)) onEnd.Invoke();
}

REGISTER_COMPONENT(VideoPlayer)

}  // namespace Quillory
