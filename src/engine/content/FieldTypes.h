/*
 * Selects at compile time how a type is stored as JSON, and wraps the result into a table of
 * functions for fields whose type is only known at run time. FieldValue<T> does the conversion.
 * Its versions for lists, maps, optionals and structs hand their contents on to other FieldValue
 * types, together with the same context. kFieldType<T> hides T behind untyped pointers and adds
 * copying, comparing and the remapping of references. ReadRecord is the entry point for a whole
 * text: it parses the text and passes the JSON to the field list of the record.
 */
#pragma once

// The types that a stored field can have. Only include this through FieldList.h.

namespace Quillory {

// Declarations are enough here, because the functions below only take references to these types.
// Code that creates or copies such a value needs the header of the type.
class Curve;
struct Bounds;
struct Gradient;
struct Matrix4x4;
struct MinMaxCurve;
struct MinMaxGradient;
struct Rect;

template <class T>
struct FieldValue;

// Declares a complete specialisation, whose two functions are defined in FieldTypes.cpp. A new
// type in the list below needs both definitions there.
#define QUILLORY_PLAIN_FIELD(Type)                                      \
    template <>                                                         \
    struct FieldValue<Type> {                                           \
        static bool Read(const Json& json, Type& value, FieldContext&); \
        static Json Write(const Type& value, const FieldContext&);      \
    };
// A complete specialisation takes precedence over the templates below. That is why bool and
// int64_t don't use the version for integers, which itself relies on int64_t, and why
// Ref<SceneObject> doesn't use the one for components.
QUILLORY_PLAIN_FIELD(bool)
QUILLORY_PLAIN_FIELD(int64_t)
QUILLORY_PLAIN_FIELD(float)
QUILLORY_PLAIN_FIELD(double)
QUILLORY_PLAIN_FIELD(std::string)
QUILLORY_PLAIN_FIELD(Vector2)
QUILLORY_PLAIN_FIELD(Vector3)
QUILLORY_PLAIN_FIELD(Vector4)
QUILLORY_PLAIN_FIELD(Quaternion)
QUILLORY_PLAIN_FIELD(Color)
QUILLORY_PLAIN_FIELD(Rect)
QUILLORY_PLAIN_FIELD(Bounds)
QUILLORY_PLAIN_FIELD(Matrix4x4)
QUILLORY_PLAIN_FIELD(Curve)
QUILLORY_PLAIN_FIELD(Gradient)
QUILLORY_PLAIN_FIELD(MinMaxCurve)
QUILLORY_PLAIN_FIELD(MinMaxGradient)
QUILLORY_PLAIN_FIELD(Json)
QUILLORY_PLAIN_FIELD(Ref<SceneObject>)
#undef QUILLORY_PLAIN_FIELD

/// Rejects numbers that are out of range for the type.
template <class T>
    requires std::is_integral_v<T> || std::is_enum_v<T>
struct FieldValue<T> {
    static bool Read(const Json& json, T& value, FieldContext& context) {
        int64_t number = 0;
        if (!FieldValue<int64_t>::Read(json, number, context)) return false;
        // Converts there and back to see whether the number survives. For uint8_t, 300 becomes 44,
        // which differs from 300 and is rejected, while 200 stays 200.
        const auto fitting = static_cast<T>(number);
        if (static_cast<int64_t>(fitting) != number) return false;
        value = fitting;
        return true;
    }
    static Json Write(const T& value, const FieldContext&) { return static_cast<int64_t>(value); }
};

template <HasFields T>
struct FieldValue<T> {
    static bool Read(const Json& json, T& value, FieldContext& context) {
        // The field list works with untyped pointers, so the address must be that of a T itself.
        return T::Fields().Read(json, &value, context);
    }
    static Json Write(const T& value, const FieldContext& context) { return T::Fields().Write(&value, context); }
};

template <class T>
struct FieldValue<std::vector<T>> {
    static bool Read(const Json& json, std::vector<T>& values, FieldContext& context) {
        const Json::List* list = json.Array();
        if (!list) return false;
        values.clear();
        bool fits = true;
        for (const Json& entry : *list) {
            T value{};
            // Doesn't stop at the first malformed entry, because &= evaluates its right side in
            // any case. An entry that fails still takes its place in the list: [1, "x", 3] read as
            // integers gives 1, 0 and 3, and the result is false.
            fits &= FieldValue<T>::Read(entry, value, context);
            values.push_back(std::move(value));
        }
        return fits;
    }
    static Json Write(const std::vector<T>& values, const FieldContext& context) {
        Json::List list;
        for (const T& value : values) list.push_back(FieldValue<T>::Write(value, context));
        return list;
    }
};

template <class T>
struct FieldValue<std::optional<T>> {
    static bool Read(const Json& json, std::optional<T>& value, FieldContext& context) {
        // Creates a new value before reading, so nothing of a former value remains. If reading
        // fails, the optional is left with this new value rather than empty.
        if (!json.IsNull()) return FieldValue<T>::Read(json, value.emplace(), context);
        value.reset();
        return true;
    }
    static Json Write(const std::optional<T>& value, const FieldContext& context) {
        return value ? FieldValue<T>::Write(*value, context) : Json();
    }
};

template <class T>
struct FieldValue<std::map<std::string, T>> {
    static bool Read(const Json& json, std::map<std::string, T>& values, FieldContext& context) {
        const Json::Members* members = json.Object();
        if (!members) return false;
        values.clear();
        bool fits = true;
        // Creates the entry first and reads into it, so a malformed entry stays in the map and the
        // remaining ones are still read.
        for (const auto& [name, entry] : *members) fits &= FieldValue<T>::Read(entry, values[name], context);
        return fits;
    }
    static Json Write(const std::map<std::string, T>& values, const FieldContext& context) {
        Json::Members members;
        // Goes through the names in sorted order, so the order of the members in the JSON that was
        // read isn't kept.
        for (const auto& [name, value] : values) members.emplace_back(name, FieldValue<T>::Write(value, context));
        return members;
    }
};

/// A reference to a component in the same template, stored as the path of the component's object.
template <class T>
struct FieldValue<Ref<T>> {
    static bool Read(const Json& json, Ref<T>& value, FieldContext& context) {
        Ref<SceneObject> object;
        if (!FieldValue<Ref<SceneObject>>::Read(json, object, context)) return false;
        if constexpr (std::is_same_v<T, Transform>) {
            value = object ? &object->GetTransform() : nullptr;
        } else {
            value = object ? object->template GetComponent<T>() : nullptr;
        }
        // An object without the component is a failure, unlike a null reference, for which
        // `object` is null, too.
        const bool lacksComponent = object && !value;
        return !lacksComponent;
    }
    static Json Write(const Ref<T>& value, const FieldContext& context) {
        return FieldValue<Ref<SceneObject>>::Write(value ? &value->Object() : nullptr, context);
    }
};

/// Implements `FieldType::fillForTest`. Adds a component if the reference needs one. References to abstract classes
/// stay null.
template <class T>
void FillReferenceForTest(Ref<T>& value, SceneObject& host) {
    if constexpr (std::is_same_v<T, SceneObject>) {
        value = &host;
    } else if constexpr (std::is_same_v<T, Transform>) {
        value = &host.GetTransform();
    } else if constexpr (std::is_default_constructible_v<T>) {
        // Adds a new component with every call, even if the host already has one of this type.
        value = &host.template AddComponent<T>();
    }
}

/// For fields that aren't references. Does nothing.
template <class T>
void FillReferenceForTest(T&, SceneObject&) {}

template <class T>
inline constexpr bool kIsReference = false;
template <class T>
inline constexpr bool kIsReference<Ref<T>> = true;

template <class T>
concept IsMap = requires { typename T::mapped_type; };
template <class T>
concept IsOptional = requires(const T& value) { value.has_value(); };
/// A list whose entries may contain references, unlike a list of numbers.
template <class T>
concept IsListOfObjects = requires { requires std::is_class_v<typename T::value_type>; };

/// Implements `FieldType::remap`. Also changes the references inside structs, maps, optionals and lists. Does nothing
/// for values without references.
template <class T>
void RemapReferences(T& value, const CopyMap& copies) {
    if constexpr (kIsReference<T>) {
        const auto copy = copies.find(value.Get());
        // A reference to something that wasn't copied keeps its target. The cast isn't checked at
        // run time, so `copies` must assign to each object a copy of the same type.
        if (copy != copies.end()) value = static_cast<decltype(value.Get())>(copy->second);
    } else if constexpr (HasFields<T>) {
        T::Fields().Remap(&value, copies);
    } else if constexpr (IsMap<T>) {
        for (auto& entry : value) RemapReferences(entry.second, copies);
    } else if constexpr (IsOptional<T>) {
        if (value) RemapReferences(*value, copies);
    } else if constexpr (IsListOfObjects<T>) {
        for (auto& entry : value) RemapReferences(entry, copies);
    }
}

// The names must have static storage, because kFieldType keeps a span of them. For types without
// `kNames` the span is empty.
template <class T>
constexpr std::span<const std::string_view> NamesOf() {
    if constexpr (requires { FieldValue<T>::kNames; }) return FieldValue<T>::kNames;
    else return {};
}

template <class T>
inline constexpr FieldType kFieldType = {
    .read =
        [](const Json& json, void* value, FieldContext& context) {
            T& field = *static_cast<T*>(value);
            return FieldValue<T>::Read(json, field, context);
        },
    .write =
        [](const void* value, const FieldContext& context) {
            const T& field = *static_cast<const T*>(value);
            return FieldValue<T>::Write(field, context);
        },
    .copy = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); },
    .equal =
        [](const void* a, const void* b) {
            if constexpr (HasFields<T>) {
                return T::Fields().Equal(a, b);
            } else {
                // Compares the JSON of both values, so T needs no comparison operator. Values that
                // are written alike count as equal.
                return FieldValue<T>::Write(*static_cast<const T*>(a), {}) ==
                       FieldValue<T>::Write(*static_cast<const T*>(b), {});
            }
        },
    .remap = [](void* value, const CopyMap& copies) { RemapReferences(*static_cast<T*>(value), copies); },
    .isNullReference =
        []([[maybe_unused]] const void* value) {
            if constexpr (kIsReference<T>) return !*static_cast<const T*>(value);
            return false;
        },
    .fillForTest = [](void* value, SceneObject& host) { FillReferenceForTest(*static_cast<T*>(value), host); },
    .names = NamesOf<T>(),
};

/// Returns the offset in bytes of the `Base` part within a `Derived` object. Converts a pointer to an arbitrary
/// address, which is never accessed.
template <class Derived, class Base>
ptrdiff_t BaseShift() {
    // The address must not be null, because casting a null pointer to a base gives null again,
    // without the shift. `Base` can't be a virtual base, since finding that would require access
    // to the object.
    auto* const arbitrary = reinterpret_cast<Derived*>(uintptr_t(1) << 20);
    return reinterpret_cast<char*>(static_cast<Base*>(arbitrary)) - reinterpret_cast<char*>(arbitrary);
}

std::optional<Json> ParseContent(std::string_view text, const std::string& file);

template <HasFields T>
std::optional<T> ReadRecord(std::string_view text, const std::string& file) {
    const std::optional<Json> json = ParseContent(text, file);
    if (!json) return std::nullopt;
    T record;
    FieldContext context{file};
    // Members that aren't read keep the values that a new T has. The file name is passed on in the
    // context.
    if (T::Fields().Read(*json, &record, context)) return record;
    context.ReportError("must be an object");
    return std::nullopt;
}

}  // namespace Quillory
