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

/// Removes and returns the text up to the next dot.
std::string_view TakeWord(std::string_view& text) {
    const std::string_view word = text.substr(0, text.find('.'));
    text.remove_prefix(std::min(word.size() + 1, text.size()));
    return word;
}

}  // namespace

std::optional<AnimatedProperty> AnimatedProperty::Find(const AnimationTrack& track, SceneObject& root) {
    const Transform* moved = track.path == "." ? &root.GetTransform() : root.GetTransform().Find(track.path);
    if (!moved) return std::nullopt;
    AnimatedProperty found;
    found.mObject = &moved->Object();
    if (track.property == "position") {
        found.mKind = Kind::Position;
    } else if (track.property == "rotation") {
        found.mKind = Kind::Rotation;
    } else if (track.property == "scale") {
        found.mKind = Kind::Scale;
    } else if (track.property == "active") {
        found.mKind = Kind::Active;
    } else if (!found.FindField(track.property, track.width)) {
        return std::nullopt;
    }
    return found;
}

bool AnimatedProperty::FindField(std::string_view property, int width) {
    const ComponentClass* type = ComponentClass::Find(TakeWord(property));
    if (!type) return false;
    const auto& components = mObject->Components();
    const auto component =
        std::ranges::find_if(components, [&](const auto& candidate) { return type->Matches(*candidate); });
    if (component == components.end()) return false;
    mComponent = component->get();
    mWidth = static_cast<uint8_t>(width);
    mKind = Kind::Enabled;
    if (property == "enabled") return width == 1;
    if (!type->Fields()) return false;

    const auto& fields = type->Fields()->All();
    const auto field = std::ranges::find(fields, TakeWord(property), &StoredField::name);
    if (field == fields.end()) return false;
    mField = field->Of(type->Address(**component));
    if (field->type == &kFieldType<bool> || field->type == &kFieldType<int32_t>) {
        mKind = field->type == &kFieldType<bool> ? Kind::Flag : Kind::Integer;
        return width == 1 && property.empty();
    }
    mKind = Kind::Floats;
    const int floats = FloatsOfField(field->type);
    if (property.empty()) return width == floats;
    const size_t letter = property.size() == 1 ? std::string_view("xyzwrgba").find(property[0]) : property.npos;
    if (letter == property.npos || int(letter % 4) >= floats) return false;
    mField = static_cast<char*>(mField) + letter % 4 * sizeof(float);
    return width == 1;
}

AnimatedProperty::Value AnimatedProperty::FromTrack(const AnimationTrack& track, float time) const {
    const Value value = track.At(time);
    if (mKind == Kind::Scale && track.width == 1) return {value[0], value[0], value[0]};
    if (mKind != Kind::Rotation) return value;
    const Quaternion turn = track.width == 3 ? Quaternion::Euler(value[0], value[1], value[2])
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
    if (!object || (mKind >= Kind::Enabled && (!component || Read() == value))) return;
    Transform& transform = object->GetTransform();
    const bool on = value[0] >= 0.5f;
    switch (mKind) {
        case Kind::Position: return transform.SetLocalPosition({value[0], value[1], value[2]});
        case Kind::Rotation: return transform.SetLocalRotation({value[0], value[1], value[2], value[3]});
        case Kind::Scale: return transform.SetLocalScale({value[0], value[1], value[2]});
        case Kind::Active: return object->ActiveSelf() == on ? void() : object->SetActive(on);
        case Kind::Enabled: return component->SetEnabled(on);
        case Kind::Integer: *static_cast<int32_t*>(mField) = RoundToInt(value[0]); break;
        case Kind::Flag: *static_cast<bool*>(mField) = on; break;
        case Kind::Floats: std::memcpy(mField, value.data(), mWidth * sizeof(float));
    }
    component->OnFieldsWritten();
}

}  // namespace Quillory
