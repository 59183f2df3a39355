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

    /// Returns the current value. Floats that the property doesn't need are 0.
    Value Read() const;
    /// Sets the value, unless the object or component was destroyed. May trigger callbacks of the object or component,
    /// such as `OnEnable`.
    void Write(const Value& value) const;

    bool operator==(const AnimatedProperty&) const = default;

private:
    enum class Kind : uint8_t {
        // Properties of the object.
        Position,
        Rotation,
        Scale,
        Active,
        // Properties of the component `mComponent`. For all but `Enabled`, `mField` points to the value.
        Enabled,
        Floats,
        Integer,
        Flag
    };

    bool IsOfComponent() const { return mKind >= Kind::Enabled; }
    /// Sets this property to "Class.enabled", "Class.field" or "Class.field.x" of the object's first component of that
    /// class. Returns false if it doesn't exist, or if its value doesn't consist of `width` numbers.
    bool FindInComponent(std::string_view name, int width);
    /// Sets this property to "field" or "field.x". `owner` is the component, as `fields` expects it. Returns false if
    /// the field doesn't exist, or if its value doesn't consist of `width` numbers.
    bool FindField(std::string_view name, int width, const FieldList& fields, void* owner);

    Ref<SceneObject> mObject;
    Ref<Component> mComponent;
    void* mField = nullptr;
    Kind mKind = Kind::Position;
    /// Number of floats in a property of the kind `Floats`.
    uint8_t mWidth = 0;
};

}  // namespace Quillory
