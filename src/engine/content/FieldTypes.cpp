#include "engine/content/FieldList.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

namespace {

/// Vectors and colours are lists of numbers.
template <size_t Count>
bool ReadNumbers(const Json& json, float* const (&values)[Count]) {
    const Json::List* list = json.Array();
    if (!list || list->size() != Count) return false;
    if (!std::ranges::all_of(*list, [](const Json& entry) { return entry.Number().has_value(); })) return false;
    for (size_t i = 0; i < Count; ++i) *values[i] = static_cast<float>(*(*list)[i].Number());
    return true;
}

/// The shortest decimal that reads back as the same single-precision number.
Json Short(float value) {
    return std::strtod(Format("{0}", value).c_str(), nullptr);
}

}  // namespace

bool FieldValue<bool>::Read(const Json& json, bool& value, FieldContext&) {
    const bool* given = std::get_if<bool>(&json.value);
    if (given) value = *given;
    return given;
}

Json FieldValue<bool>::Write(const bool& value, const FieldContext&) {
    return value;
}

bool FieldValue<int64_t>::Read(const Json& json, int64_t& value, FieldContext&) {
    const int64_t* given = std::get_if<int64_t>(&json.value);
    if (given) value = *given;
    return given;
}

Json FieldValue<int64_t>::Write(const int64_t& value, const FieldContext&) {
    return value;
}

bool FieldValue<double>::Read(const Json& json, double& value, FieldContext&) {
    const std::optional<double> given = json.Number();
    if (given) value = *given;
    return given.has_value();
}

Json FieldValue<double>::Write(const double& value, const FieldContext&) {
    return value;
}

bool FieldValue<float>::Read(const Json& json, float& value, FieldContext&) {
    const std::optional<double> given = json.Number();
    if (given) value = static_cast<float>(*given);
    return given.has_value();
}

Json FieldValue<float>::Write(const float& value, const FieldContext&) {
    return Short(value);
}

bool FieldValue<std::string>::Read(const Json& json, std::string& value, FieldContext&) {
    if (json.Text()) value = *json.Text();
    return json.Text();
}

Json FieldValue<std::string>::Write(const std::string& value, const FieldContext&) {
    return value;
}

bool FieldValue<Vector2>::Read(const Json& json, Vector2& v, FieldContext&) {
    return ReadNumbers(json, {&v.x, &v.y});
}

Json FieldValue<Vector2>::Write(const Vector2& v, const FieldContext&) {
    return Json::List{Short(v.x), Short(v.y)};
}

bool FieldValue<Vector3>::Read(const Json& json, Vector3& v, FieldContext&) {
    return ReadNumbers(json, {&v.x, &v.y, &v.z});
}

Json FieldValue<Vector3>::Write(const Vector3& v, const FieldContext&) {
    return Json::List{Short(v.x), Short(v.y), Short(v.z)};
}

bool FieldValue<Vector4>::Read(const Json& json, Vector4& v, FieldContext&) {
    return ReadNumbers(json, {&v.x, &v.y, &v.z, &v.w});
}

Json FieldValue<Vector4>::Write(const Vector4& v, const FieldContext&) {
    return Json::List{Short(v.x), Short(v.y), Short(v.z), Short(v.w)};
}

bool FieldValue<Quaternion>::Read(const Json& json, Quaternion& q, FieldContext&) {
    return ReadNumbers(json, {&q.x, &q.y, &q.z, &q.w});
}

Json FieldValue<Quaternion>::Write(const Quaternion& q, const FieldContext&) {
    return Json::List{Short(q.x), Short(q.y), Short(q.z), Short(q.w)};
}

bool FieldValue<Color>::Read(const Json& json, Color& c, FieldContext&) {
    return ReadNumbers(json, {&c.r, &c.g, &c.b, &c.a});
}

Json FieldValue<Color>::Write(const Color& c, const FieldContext&) {
    return Json::List{Short(c.r), Short(c.g), Short(c.b), Short(c.a)};
}

bool FieldValue<Ref<SceneObject>>::Read(const Json& json, Ref<SceneObject>& value, FieldContext& context) {
    value = json.Text() ? context.FindObject(*json.Text()) : nullptr;
    return value || std::holds_alternative<std::monostate>(json.value);
}

Json FieldValue<Ref<SceneObject>>::Write(const Ref<SceneObject>& value, const FieldContext& context) {
    return value ? Json(context.PathOf(*value)) : Json();
}

}  // namespace Quillory
