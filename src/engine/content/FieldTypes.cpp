/*
 * Converts engine values to and from JSON, with one pair of Read and Write per type. Types made of
 * floats share a few helpers, and compound types call the readers and writers of their parts with
 * the same context. A reader returns false if the JSON doesn't fit. It assigns its result only
 * once everything fits, so a failed read leaves the caller's value alone, except that an object
 * reference becomes null. Some readers accept more forms than the writers produce, such as
 * "#RRGGBB" for a colour.
 */
#include <charconv>

#include "engine/content/FieldList.h"
#include "engine/math/Bounds.h"
#include "engine/math/Matrix4x4.h"
#include "engine/math/MinMax.h"
#include "engine/math/Rect.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

namespace {

/// Returns the number as a float. Returns nothing if the value isn't a number, or is too large for a float.
std::optional<float> FloatOf(const Json& json) {
    const std::optional<double> given = json.Number();
    // The limit lies slightly above the largest float, because the shortest text for that float,
    // 3.4028235e+38, is a little larger than the float itself. With the exact limit, a value
    // written by ShortestNumber couldn't be read back. The cast rounds such a number to the
    // largest float, while 1e300 is rejected.
    if (!given || std::abs(*given) > std::numeric_limits<float>::max() * 1.00000001) return std::nullopt;
    return static_cast<float>(*given);
}

/// Reads `Count` numbers into the variables to which `values` points. Accepts a list such as [1, 2] or, if `letters` is
/// "xy", an object such as {"x": 1, "y": 2}. If `letters` is empty, only accepts a list. Changes nothing if this fails.
template <size_t Count>
bool ReadNumbers(const Json& json, float* const (&values)[Count], std::string_view letters = {}) {
    const Json* entries[Count];
    const Json::List* list = json.Array();
    const Json::Members* members = json.Object();
    if (list && list->size() == Count) {
        for (size_t i = 0; i < Count; ++i) entries[i] = &(*list)[i];
    } else if (members && members->size() == Count && !letters.empty()) {
        // The object has as many members as there are letters, so if each letter is found, there
        // are no other members. A letter that is missing leaves a null entry, which fails below:
        // {"x": 1, "z": 2} has no entry for "y".
        for (size_t i = 0; i < Count; ++i) entries[i] = json.Find(letters.substr(i, 1));
    } else {
        return false;
    }

    // Read all numbers before changing the first value.
    float numbers[Count];
    for (size_t i = 0; i < Count; ++i) {
        const std::optional<float> number = entries[i] ? FloatOf(*entries[i]) : std::nullopt;
        if (!number) return false;
        numbers[i] = *number;
    }
    for (size_t i = 0; i < Count; ++i) *values[i] = numbers[i];
    return true;
}

/// Reads the slope of a curve. A step has an infinite slope, which is stored as null, because JSON has no infinity.
std::optional<float> SlopeOf(const Json& json) {
    return json.IsNull() ? INFINITY : FloatOf(json);
}

/// Returns the shortest decimal number that reads back as the same float.
Json ShortestNumber(float value) {
    // Converting the float directly would expose its rounding error: 0.1f would be saved as
    // 0.10000000149011612. The detour through text gives 0.1.
    return std::strtod(Format("{0}", value).c_str(), nullptr);
}

// The counterpart of ReadNumbers. Makes a list unless the context asks for names of members and
// there are letters to use as names. With "xy", the values 1 and 2 become either [1, 2] or {"x":
// 1, "y": 2}.
Json WriteNumbers(std::initializer_list<float> values, const FieldContext& context, std::string_view letters = {}) {
    Json::List list;
    for (const float value : values) list.push_back(ShortestNumber(value));
    if (!context.usesMemberNames || letters.empty()) return list;
    Json::Members members;
    for (size_t i = 0; i < list.size(); ++i) members.emplace_back(letters.substr(i, 1), list[i]);
    return members;
}

/// Reads the members "min" and "max".
template <class T>
bool ReadLimits(const Json& json, T& min, T& max, FieldContext& context) {
    // Further members go unnoticed here, so callers compare the number of members beforehand. If
    // only "max" is malformed, `min` has already changed, so callers pass variables that they
    // discard on failure.
    const Json *low = json.Find("min"), *high = json.Find("max");
    return low && high && FieldValue<T>::Read(*low, min, context) && FieldValue<T>::Read(*high, max, context);
}

// The counterpart of ReadLimits. Returns the members rather than a finished Json, so that the
// writer of MinMaxCurve can still append "multiplier".
template <class T>
Json::Members WriteLimits(const T& min, const T& max, const FieldContext& context) {
    return {{"min", FieldValue<T>::Write(min, context)}, {"max", FieldValue<T>::Write(max, context)}};
}

}  // namespace

bool FieldValue<bool>::Read(const Json& json, bool& value, FieldContext&) {
    // Only true and false fit. The numbers 0 and 1 are held as another type and are rejected.
    const bool* given = std::get_if<bool>(&json.value);
    if (given) value = *given;
    return given;
}

Json FieldValue<bool>::Write(const bool& value, const FieldContext&) {
    return value;
}

bool FieldValue<int64_t>::Read(const Json& json, int64_t& value, FieldContext&) {
    // Only a number that is held as an integer fits. One that is held as a double, such as 1.5, is
    // rejected rather than rounded.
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

// Needs no ShortestNumber, because the value already has the type in which JSON holds fractions.
Json FieldValue<double>::Write(const double& value, const FieldContext&) {
    return value;
}

bool FieldValue<float>::Read(const Json& json, float& value, FieldContext&) {
    const std::optional<float> given = FloatOf(json);
    if (given) value = *given;
    return given.has_value();
}

Json FieldValue<float>::Write(const float& value, const FieldContext&) {
    return ShortestNumber(value);
}

bool FieldValue<std::string>::Read(const Json& json, std::string& value, FieldContext&) {
    if (json.Text()) value = *json.Text();
    return json.Text();
}

Json FieldValue<std::string>::Write(const std::string& value, const FieldContext&) {
    return value;
}

bool FieldValue<Vector2>::Read(const Json& json, Vector2& v, FieldContext&) {
    // Takes no notice of the context: both [1, 2] and {"x": 1, "y": 2} can be read, whichever form
    // the writer was asked for. The same holds for the larger vectors, quaternions and colours.
    return ReadNumbers(json, {&v.x, &v.y}, "xy");
}

Json FieldValue<Vector2>::Write(const Vector2& v, const FieldContext& context) {
    return WriteNumbers({v.x, v.y}, context, "xy");
}

bool FieldValue<Vector3>::Read(const Json& json, Vector3& v, FieldContext&) {
    return ReadNumbers(json, {&v.x, &v.y, &v.z}, "xyz");
}

Json FieldValue<Vector3>::Write(const Vector3& v, const FieldContext& context) {
    return WriteNumbers({v.x, v.y, v.z}, context, "xyz");
}

bool FieldValue<Vector4>::Read(const Json& json, Vector4& v, FieldContext&) {
    return ReadNumbers(json, {&v.x, &v.y, &v.z, &v.w}, "xyzw");
}

Json FieldValue<Vector4>::Write(const Vector4& v, const FieldContext& context) {
    return WriteNumbers({v.x, v.y, v.z, v.w}, context, "xyzw");
}

bool FieldValue<Quaternion>::Read(const Json& json, Quaternion& q, FieldContext&) {
    // Takes the four numbers as they are, without normalising the quaternion.
    return ReadNumbers(json, {&q.x, &q.y, &q.z, &q.w}, "xyzw");
}

Json FieldValue<Quaternion>::Write(const Quaternion& q, const FieldContext& context) {
    return WriteNumbers({q.x, q.y, q.z, q.w}, context, "xyzw");
}

bool FieldValue<Color>::Read(const Json& json, Color& c, FieldContext&) {
    // The colour is either a text, "#RRGGBB" or "#RRGGBBAA", or consists of four numbers from 0 to 1.
    const std::string* text = json.Text();
    // In this form alpha is required, so [1, 0, 0] is rejected. Only the text form can leave it
    // out.
    if (!text) return ReadNumbers(json, {&c.r, &c.g, &c.b, &c.a}, "rgba");
    // The limit of eight digits also ensures that the number fits into 32 bits.
    if (!text->starts_with('#') || (text->size() != 7 && text->size() != 9)) return false;
    uint32_t bits = 0;
    const char* end = text->data() + text->size();
    // The conversion stops at the first character that isn't a hexadecimal digit. Comparing the
    // place where it stopped with the end of the text rejects "#12G456", which would otherwise
    // pass as 12.
    if (std::from_chars(text->data() + 1, end, bits, 16).ptr != end) return false;
    // A colour without alpha digits is opaque. The shift puts red into the highest byte, as in the
    // longer form: "#FF8000" gives ff8000, then ff8000ff, and so red ff, green 80, blue 00 and
    // alpha ff.
    if (text->size() == 7) bits = bits << 8 | 0xff;
    c = Color32{uint8_t(bits >> 24), uint8_t(bits >> 16), uint8_t(bits >> 8), uint8_t(bits)}.ToColor();
    return true;
}

// Writes numbers even if the colour was read from text, because a component needn't be a multiple
// of 1/255.
Json FieldValue<Color>::Write(const Color& c, const FieldContext& context) {
    return WriteNumbers({c.r, c.g, c.b, c.a}, context, "rgba");
}

bool FieldValue<Rect>::Read(const Json& json, Rect& r, FieldContext&) {
    // Without letters, only the list [x, y, width, height] is accepted. For the same reason, Write
    // makes a list even if the context asks for names of members.
    return ReadNumbers(json, {&r.x, &r.y, &r.width, &r.height});
}

Json FieldValue<Rect>::Write(const Rect& r, const FieldContext& context) {
    return WriteNumbers({r.x, r.y, r.width, r.height}, context);
}

bool FieldValue<Bounds>::Read(const Json& json, Bounds& value, FieldContext& context) {
    // "center" is optional, and there must be no other members.
    const Json *center = json.Find("center"), *size = json.Find("size");
    // Counting the members catches misspelt names. In {"centre": [1, 0, 0], "size": [2, 4, 6]},
    // "center" isn't found, so one member is expected, but there are two.
    const size_t expectedMembers = center ? 2 : 1;
    // `size` must be tested first. Only if it was found is it certain that the JSON is an object
    // and that Object() can be dereferenced.
    if (!size || json.Object()->size() != expectedMembers) return false;
    Vector3 centerPoint, fullSize;
    if (center && !FieldValue<Vector3>::Read(*center, centerPoint, context)) return false;
    if (!FieldValue<Vector3>::Read(*size, fullSize, context)) return false;
    // Negative sizes are accepted and lose their sign, so [2, -4, 6] gives the same box as [2, 4,
    // 6].
    value = Bounds::OfSize(centerPoint, Abs(fullSize));
    return true;
}

Json FieldValue<Bounds>::Write(const Bounds& value, const FieldContext& context) {
    return Json::Members{{"center", FieldValue<Vector3>::Write(value.center, context)},
                         {"size", FieldValue<Vector3>::Write(value.Size(), context)}};
}

bool FieldValue<Matrix4x4>::Read(const Json& json, Matrix4x4& value, FieldContext&) {
    float* numbers[16];
    // The second index runs fastest: the number at position 6 belongs to value(1, 2). Write must
    // use the same order, or matrices would come back transposed.
    for (int i = 0; i < 16; ++i) numbers[i] = &value(i / 4, i % 4);
    return ReadNumbers(json, numbers);
}

Json FieldValue<Matrix4x4>::Write(const Matrix4x4& value, const FieldContext&) {
    // Fills the list itself, because WriteNumbers takes an initializer list, which can't be built
    // in a loop. The result is a flat list of 16 numbers, whatever the context asks for.
    Json::List list;
    for (int i = 0; i < 16; ++i) list.push_back(ShortestNumber(value(i / 4, i % 4)));
    return list;
}

bool FieldValue<Curve>::Read(const Json& json, Curve& value, FieldContext&) {
    if (!json.Array()) return false;
    Curve curve;
    std::vector<size_t> keysWithoutSlopes;
    for (const Json& entry : *json.Array()) {
        // A key is either [time, value] or [time, value, slope in, slope out].
        const Json::List* parts = entry.Array();
        if (!parts || (parts->size() != 2 && parts->size() != 4)) return false;
        const bool hasSlopes = parts->size() == 4;
        const std::optional<float> time = FloatOf((*parts)[0]), keyValue = FloatOf((*parts)[1]);
        if (!time || !keyValue) return false;
        Keyframe key;
        key.time = *time;
        key.value = *keyValue;
        if (hasSlopes) {
            const std::optional<float> in = SlopeOf((*parts)[2]), out = SlopeOf((*parts)[3]);
            if (!in || !out) return false;
            key.inTangent = *in;
            key.outTangent = *out;
        }

        // Times must not decrease. Equal times pass this check and are left to AddKey. An empty
        // curve has no end time to compare with, so that is tested first.
        if (!curve.Keys().empty() && key.time < curve.EndTime()) return false;
        const int index = curve.AddKey(key);
        // The curve ignores a second key at the same time.
        const bool wasAdded = index >= 0;
        // The index stays valid until the loop ends, because later keys can only go to the end. In
        // [[0, 0], [1, 2], [1, 9], [2, 5]], the third key is ignored, so [2, 5] gets the index 2
        // rather than 3.
        if (wasAdded && !hasSlopes) keysWithoutSlopes.push_back(index);
    }
    // Smooth the keys only now, because this depends on the next key, too.
    for (const size_t index : keysWithoutSlopes) curve.SmoothTangents(index);
    value = std::move(curve);
    return true;
}

// Writes the slopes of every key, including those that Read worked out by smoothing. After saving,
// such a key has four parts and is no longer smoothed when it is read.
Json FieldValue<Curve>::Write(const Curve& value, const FieldContext&) {
    const auto slope = [](float tangent) { return std::isfinite(tangent) ? ShortestNumber(tangent) : Json(); };
    Json::List list;
    for (const Keyframe& key : value.Keys()) {
        list.emplace_back(Json::List{ShortestNumber(key.time), ShortestNumber(key.value), slope(key.inTangent),
                                     slope(key.outTangent)});
    }
    return list;
}

bool FieldValue<Gradient>::Read(const Json& json, Gradient& value, FieldContext& context) {
    if (!json.Array()) return false;
    Gradient gradient;
    for (const Json& entry : *json.Array()) {
        // A key is [time, colour].
        GradientKey key;
        const Json::List* pair = entry.Array();
        if (!pair || pair->size() != 2 || !FieldValue<float>::Read((*pair)[0], key.time, context)) return false;
        if (!FieldValue<Color>::Read((*pair)[1], key.color, context)) return false;
        // Times must not decrease here either, but unlike a curve, a gradient keeps both of two
        // keys with the same time.
        if (!gradient.keys.empty() && key.time < gradient.keys.back().time) return false;
        gradient.keys.push_back(key);
    }
    value = std::move(gradient);
    return true;
}

Json FieldValue<Gradient>::Write(const Gradient& value, const FieldContext& context) {
    Json::List list;
    for (const GradientKey& key : value.keys) {
        list.emplace_back(Json::List{ShortestNumber(key.time), FieldValue<Color>::Write(key.color, context)});
    }
    return list;
}

bool FieldValue<MinMaxCurve>::Read(const Json& json, MinMaxCurve& value, FieldContext& context) {
    // The value is a number, [min, max] or an object. The object contains either "curve", or two curves, "min" and
    // "max". "multiplier" is optional.
    using Mode = MinMaxCurve::Mode;
    // Members that the JSON doesn't mention keep the defaults of a new MinMaxCurve. This applies
    // to a missing "multiplier" and to the mode of a single number, which no branch below sets.
    MinMaxCurve read;
    if (const Json::Members* members = json.Object()) {
        const Json *curve = json.Find("curve"), *multiplier = json.Find("multiplier");
        // Either "curve" or the two limits, plus the multiplier if present. {"curve": [],
        // "multiplyer": 2} has two members where one is expected, so the misspelt name is rejected
        // rather than ignored.
        const size_t expectedMembers = (curve ? 1 : 2) + (multiplier ? 1 : 0);
        if (members->size() != expectedMembers) return false;
        if (multiplier && !FieldValue<float>::Read(*multiplier, read.multiplier, context)) return false;
        read.mode = curve ? Mode::Curve : Mode::TwoCurves;
        const bool fits = curve ? FieldValue<Curve>::Read(*curve, read.curveMax, context)
                                : ReadLimits(json, read.curveMin, read.curveMax, context);
        if (!fits) return false;
    } else if (ReadNumbers(json, {&read.constantMin, &read.constantMax})) {
        read.mode = Mode::TwoConstants;
    } else if (!FieldValue<float>::Read(json, read.constantMax, context)) {
        return false;
    }
    value = std::move(read);
    return true;
}

Json FieldValue<MinMaxCurve>::Write(const MinMaxCurve& value, const FieldContext& context) {
    using Mode = MinMaxCurve::Mode;
    // Constants have no multiplier.
    if (value.mode == Mode::Constant) return ShortestNumber(value.constantMax);
    if (value.mode == Mode::TwoConstants) return WriteNumbers({value.constantMin, value.constantMax}, context);
    Json::Members members;
    if (value.mode == Mode::Curve) {
        members.emplace_back("curve", FieldValue<Curve>::Write(value.curveMax, context));
    } else {
        members = WriteLimits(value.curveMin, value.curveMax, context);
    }
    members.emplace_back("multiplier", ShortestNumber(value.multiplier));
    return members;
}

bool FieldValue<MinMaxGradient>::Read(const Json& json, MinMaxGradient& value, FieldContext& context) {
    // The value is a colour, {"gradient": ...} or {"min": ..., "max": ...}, with either two colours or two gradients.
    Color minColor, maxColor;
    // The forms are tried in turn. That is possible because the readers of colours and gradients
    // report no errors through the context and an attempt that fails only changes these local
    // variables.
    Gradient minGradient, maxGradient;
    // Is 0 for anything but an object, which rules out the forms with named members.
    const size_t members = json.Object() ? json.Object()->size() : 0;
    if (FieldValue<Color>::Read(json, maxColor, context)) {
        value = maxColor;
    } else if (members == 1 && json.Find("gradient") &&
               FieldValue<Gradient>::Read(*json.Find("gradient"), maxGradient, context)) {
        value = std::move(maxGradient);
    } else if (members == 2 && ReadLimits(json, minColor, maxColor, context)) {
        // Both limits must be of the same kind. A colour as "min" with a gradient as "max" fits
        // neither this attempt nor the next. No JSON fits both, because the entries of a gradient
        // are lists and those of a colour are numbers.
        value = {minColor, maxColor};
    } else if (members == 2 && ReadLimits(json, minGradient, maxGradient, context)) {
        value = {std::move(minGradient), std::move(maxGradient)};
    } else {
        return false;
    }
    return true;
}

Json FieldValue<MinMaxGradient>::Write(const MinMaxGradient& value, const FieldContext& context) {
    using Mode = MinMaxGradient::Mode;
    // A single colour or gradient is held in the member for the upper limit, as with the constant
    // of a MinMaxCurve.
    if (value.mode == Mode::Color) return FieldValue<Color>::Write(value.colorMax, context);
    if (value.mode == Mode::TwoColors) return WriteLimits(value.colorMin, value.colorMax, context);
    if (value.mode == Mode::TwoGradients) return WriteLimits(value.gradientMin, value.gradientMax, context);
    return Json::Members(1, {"gradient", FieldValue<Gradient>::Write(value.gradientMax, context)});
}

bool FieldValue<Json>::Read(const Json& json, Json& value, FieldContext&) {
    // Accepts everything, including null, so a field of this type can hold content of any form.
    value = json;
    return true;
}

Json FieldValue<Json>::Write(const Json& value, const FieldContext&) {
    return value;
}

bool FieldValue<Ref<SceneObject>>::Read(const Json& json, Ref<SceneObject>& value, FieldContext& context) {
    // Null is a valid reference to nothing. A path at which no object is found also gives a null
    // reference, but counts as a failure, as does JSON that is neither text nor null.
    value = json.Text() ? context.FindObject(*json.Text()) : nullptr;
    return value || json.IsNull();
}

Json FieldValue<Ref<SceneObject>>::Write(const Ref<SceneObject>& value, const FieldContext& context) {
    return value ? Json(context.PathOf(*value)) : Json();
}

}  // namespace Quillory
