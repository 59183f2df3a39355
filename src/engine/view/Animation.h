#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

struct AnimationKey {
    float time = 0;
    Vector3 value;

    FIELDS(AnimationKey, time, value)
};

/// One moving property of one object: "position", "rotation" (degrees) or "scale" of the object at `path`.
struct AnimationTrack {
    std::string path;
    std::string property;
    std::vector<AnimationKey> keys;

    FIELDS(AnimationTrack, path, property, keys)

    Vector3 At(float time) const;
};

struct AnimationClip {
    std::string name;
    float length = 0;
    bool loop = false;
    std::vector<AnimationTrack> tracks;

    FIELDS(AnimationClip, name, length, loop, tracks)
};

/// Plays clips on the objects at and below its own.
class Animation final : public Component {
public:
    bool playAutomatically = true;
    std::vector<AnimationClip> clips;

    FIELDS(Animation, playAutomatically, clips)

    /// Without a name, the first clip. False when there is no such clip.
    bool Play(std::string_view name = {});
    void Stop();
    /// Back to the start of the clip, playing or not.
    void Rewind() { mTime = 0; }
    /// Puts the objects where the clip has them now.
    void Sample() const;
    bool IsPlaying() const { return mPlaying; }
    float CurrentTime() const { return mTime; }

protected:
    void Start() override;
    void Update() override;

private:
    size_t mClip = 0;
    float mTime = 0;
    bool mPlaying = false;
};

}  // namespace Quillory
