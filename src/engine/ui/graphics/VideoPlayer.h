#pragma once

#include "engine/render/materials/RenderTexture.h"
#include "engine/ui/UIEvent.h"

namespace Quillory {

/// Placeholder for a component that plays a video into a texture. There is no decoder: every video, even a looping one,
/// ends in the next frame, and the texture doesn't change.
class VideoPlayer final : public Component {
public:
    std::string url;
    std::shared_ptr<RenderTexture> targetTexture;
    bool isLooping = false;
    bool playOnAwake = false;
    float playbackSpeed = 1;
    UIEvent<> onEnd;

    FIELDS(VideoPlayer, url, isLooping, playOnAwake, playbackSpeed, onEnd)

    /// Does nothing if `url` is empty or the player is disabled.
    void Play() { mPlaying = !url.empty() && IsActiveAndEnabled(); }
    void Stop() { mPlaying = false; }
    bool IsPlaying() const { return mPlaying; }

protected:
    void OnEnable() override;
    void Update() override;
    void OnDisable() override { Stop(); }

private:
    bool mPlaying = false;
};

}  // namespace Quillory
