#include "engine/animation/AnimatedProperty.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

/// Returns the number of floats in a field of this type; 0 if it isn't a float, vector or colour.
int FloatsOfField(const FieldType* type) {
    if (type == &kFieldType<float>) return 1;
    if (type == &kFieldType<Vector2>) return 2;
    if (type == &kFieldType<Vector3>) return 3;
    return type == &kFieldType<Vector4> || type == &kFieldType<Color> ? 4 : 0;
}

/// Returns the index of a vector's or colour's component: 0 for "x" and "r", 3 for "w" and "a".
std::optional<size_t> IndexOfAxis(std::string_view axis) {
    if (axis.size() != 1) return std::nullopt;
    for (const std::string_view letters : {"xyzw", "rgba"}) {
        if (const size_t index = letters.find(axis); index != letters.npos) return index;
    }
    return std::nullopt;
}

/// Splits "Image.color.r" into "Image" and "color.r". The second part is empty if there is no dot.
std::pair<std::string_view, std::string_view> SplitAtFirstDot(std::string_view text) {
    const size_t dot = text.find('.');
    if (dot == text.npos) return {text, {}};
    return {text.substr(0, dot), text.substr(dot + 1)};
}

}  // namespace

std::optional<AnimatedProperty> AnimatedProperty::Find(const AnimationTrack& track, SceneObject& root) {
    const bool isOnRoot = track.path == ".";
    const Transform* owner = isOnRoot ? &root.GetTransform() : root.GetTransform().Find(track.path);
    if (!owner) return std::nullopt;
    AnimatedProperty found;
    found.mObject = &owner->Object();
    // For the properties of the object itself, `AnimationClip` has already checked the number of floats.
    if (track.property == "position") {
        found.mKind = Kind::Position;
    } else if (track.property == "rotation") {
        found.mKind = Kind::Rotation;
    } else if (track.property == "scale") {
        found.mKind = Kind::Scale;
    } else if (track.property == "active") {
        found.mKind = Kind::Active;
    } else if (!found.FindInComponent(track.property, track.width)) {
        return std::nullopt;
    }
    return found;
}

bool AnimatedProperty::FindInComponent(std::string_view name, int width) {
    const auto [className, property] = SplitAtFirstDot(name);
    const ComponentClass* type = ComponentClass::Find(className);
    if (!type) return false;
    const auto& components = mObject->Components();
    const auto component =
        std::ranges::find_if(components, [&](const auto& candidate) { return type->Matches(*candidate); });
    if (component == components.end()) return false;
    mComponent = component->get();
    mWidth = static_cast<uint8_t>(width);
    if (property == "enabled") {
        mKind = Kind::Enabled;
        return width == 1;
    }
    return type->Fields() && FindField(property, width, *type->Fields(), type->Address(**component));
}

bool AnimatedProperty::FindField(std::string_view name, int width, const FieldList& fields, void* owner) {
    const auto [fieldName, axis] = SplitAtFirstDot(name);
    const auto field = std::ranges::find(fields.All(), fieldName, &StoredField::name);
    if (field == fields.All().end()) return false;
    mField = field->Of(owner);

    if (field->type == &kFieldType<bool> || field->type == &kFieldType<int32_t>) {
        mKind = field->type == &kFieldType<bool> ? Kind::Flag : Kind::Integer;
        return width == 1 && axis.empty();
    }
    mKind = Kind::Floats;
    const int floats = FloatsOfField(field->type);
    if (axis.empty()) return width == floats;

    // Only one component of a vector or colour is animated: let `mField` point to it.
    const std::optional<size_t> index = IndexOfAxis(axis);
    if (!index || static_cast<int>(*index) >= floats) return false;
    mField = static_cast<char*>(mField) + *index * sizeof(float);
    return width == 1;
}

AnimatedProperty::Value AnimatedProperty::FromTrack(const AnimationTrack& track, float time) const {
    const Value value = track.At(time);
    const bool isUniformScale = mKind == Kind::Scale && track.width == 1;
    if (isUniformScale) return {value[0], value[0], value[0]};
    if (mKind != Kind::Rotation) return value;

    const bool isEuler = track.width == 3;
    const Quaternion turn = isEuler ? Quaternion::Euler(value[0], value[1], value[2])
                                    : Quaternion{value[0], value[1], value[2], value[3]}.Normalized();
    return {turn.x, turn.y, turn.z, turn.w};
}

AnimatedProperty::Value AnimatedProperty::Read() const {
    const Transform& transform = mObject->GetTransform();
    const Vector3 &position = transform.LocalPosition(), &scale = transform.LocalScale();
    const Quaternion& turn = transform.LocalRotation();
    Value value{};
    switch (mKind) {
        case Kind::Position: return {position.x, position.y, position.z};
        case Kind::Rotation: return {turn.x, turn.y, turn.z, turn.w};
        case Kind::Scale: return {scale.x, scale.y, scale.z};
        case Kind::Active: return {float(mObject->ActiveSelf())};
        case Kind::Enabled: return {float(mComponent->Enabled())};
        case Kind::Integer: return {float(*static_cast<const int32_t*>(mField))};
        case Kind::Flag: return {float(*static_cast<const bool*>(mField))};
        case Kind::Floats: std::memcpy(value.data(), mField, mWidth * sizeof(float));
    }
    return value;
}

void AnimatedProperty::Write(const Value& value) const {
    SceneObject* object = mObject.Get();
    Component* component = mComponent.Get();
    if (!object) return;
    if (IsOfComponent()) {
        if (!component) return;
        // Don't call `OnFieldsWritten` if nothing changes.
        if (Read() == value) return;
    }

    Transform& transform = object->GetTransform();
    // Flags are stored as 0 and 1, and may have been blended.
    const bool on = value[0] >= 0.5f;
    switch (mKind) {
        case Kind::Position: return transform.SetLocalPosition({value[0], value[1], value[2]});
        case Kind::Rotation: return transform.SetLocalRotation({value[0], value[1], value[2], value[3]});
        case Kind::Scale: return transform.SetLocalScale({value[0], value[1], value[2]});
        case Kind::Active:
            if (object->ActiveSelf() != on) object->SetActive(on);
            return;
        case Kind::Enabled: return component->SetEnabled(on);
        case Kind::Integer: *static_cast<int32_t*>(mField) = RoundToInt(value[0]); break;
        case Kind::Flag: *static_cast<bool*>(mField) = on; break;
        case Kind::Floats: std::memcpy(mField, value.data(), mWidth * sizeof(float));
    }
    component->OnFieldsWritten();
}

}  // namespace Quillory
