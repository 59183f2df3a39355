#pragma once

#include "engine/animation/AnimationClip.h"

namespace Quillory {

/// The property that an animation track changes: part of a transform, an on/off state or a field of a component.
class AnimatedProperty {
public:
    using Value = AnimationTrack::Value;

    /// Returns nothing if the object, component or field doesn't exist, or can't hold the track's values.
    static std::optional<AnimatedProperty> Find(const AnimationTrack& track, SceneObject& root);

    /// Returns null if the object has been destroyed.
    SceneObject* Object() const { return mObject.Get(); }
    /// Returns whether the values are quaternions.
    bool IsRotation() const { return mKind == Kind::Rotation; }
    /// Returns the track's value at `time`, in the form that `Read` and `Write` use.
    Value FromTrack(const AnimationTrack& track, float time) const;

    Value Read() const;
    /// May run callbacks of the object or component.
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
