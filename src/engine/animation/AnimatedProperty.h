#pragma once

#include "engine/animation/AnimationClip.h"

namespace Quillory {

/// What a track moves, found once: a part of a transform, a flag or a stored field.
class AnimatedProperty {
public:
    using Value = AnimationTrack::Value;

    /// None when the object, the component or the field is not there, or the track's values do not fit it.
    static std::optional<AnimatedProperty> Find(const AnimationTrack& track, SceneObject& root);

    /// None once it is gone.
    SceneObject* Object() const { return mObject.Get(); }
    /// Its values are quaternions.
    bool IsRotation() const { return mKind == Kind::Rotation; }
    /// A value of one of its tracks, in the form that `Read` gives and `Write` takes.
    Value FromTrack(const AnimationTrack& track, float time) const;

    Value Read() const;
    /// May call back into other code.
    void Write(const Value& value) const;

    bool operator==(const AnimatedProperty&) const = default;

private:
    enum class Kind : uint8_t { Position, Rotation, Scale, Active, Enabled, Floats, Whole, Flag };

    bool FindField(std::string_view property, int width);

    Ref<SceneObject> mObject;
    Ref<Component> mComponent;
    void* mField = nullptr;
    Kind mKind = Kind::Position;
    uint8_t mWidth = 0;
};

}  // namespace Quillory
