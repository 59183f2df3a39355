#pragma once

#include "engine/render/materials/RenderTexture.h"
#include "engine/ui/UIEvent.h"

namespace Quillory {

/// Plays a video into a texture. There is no decoder: a video, also a looping one, is over in the frame after its
/// start, and the texture keeps its picture.
class VideoPlayer final : public Component {
public:
    std::string url;
    std::shared_ptr<RenderTexture> targetTexture;
    bool isLooping = false;
    bool playOnAwake = false;
    float playbackSpeed = 1;
    UIEvent<> onEnd;

    FIELDS(VideoPlayer, url, isLooping, playOnAwake, playbackSpeed, onEnd)

    /// Does nothing without a path, or while the player is off.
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
