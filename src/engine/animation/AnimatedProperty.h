#pragma once

#include "engine/animation/AnimationClip.h"

namespace Quillory {

/// A property that an animation track changes: an object's position, rotation, scale or active flag, or a component's
/// field or enabled flag.
class AnimatedProperty {
public:
    using Value = AnimationTrack::Value;

    /// Finds the track's property in `root` or a descendant. Returns nothing if the property doesn't exist, or if its
    /// type doesn't match the track's values.
    static std::optional<AnimatedProperty> Find(const AnimationTrack& track, SceneObject& root);

    /// Returns null if the object has been destroyed.
    SceneObject* Object() const { return mObject.Get(); }
    /// Returns whether the values are quaternions.
    bool IsRotation() const { return mKind == Kind::Rotation; }
    /// Returns the track's value at `time`, in the format of `Read` and `Write`. Rotations are quaternions.
    Value FromTrack(const AnimationTrack& track, float time) const;

    Value Read() const;
    /// May trigger callbacks of the object or component, such as `OnEnable`.
    void Write(const Value& value) const;

    bool operator==(const AnimatedProperty&) const = default;

private:
    enum class Kind : uint8_t { Position, Rotation, Scale, Active, Enabled, Floats, Integer, Flag };

    bool FindField(std::string_view property, int width);

    Ref<SceneObject> mObject;
    Ref<Component> mComponent;
    void* mField = nullptr;
    Kind mKind = Kind::Position;
    uint8_t mWidth = 0;
};

}  // namespace Quillory
