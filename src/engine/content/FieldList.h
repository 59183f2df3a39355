#pragma once

#include <map>
#include <optional>
#include <unordered_map>

#include "engine/base/Each.h"
#include "engine/base/Format.h"
#include "engine/content/Json.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

struct AssetClass;

/// An asset that a stored field refers to.
struct AssetUse {
    std::string path;
    const AssetClass* type;
    /// Position of the field, in the format of `FieldContext::location`.
    std::string location;
};

/// Maps each object, transform and component of a tree to its copy.
using CopyMap = std::unordered_map<const Tracked*, Tracked*>;

/// Context for reading and writing fields: the position for error messages, and the tree in which references are
/// resolved.
struct FieldContext {
    /// File, and the position in the file, such as "Hero.children[2].Seat".
    std::string location;
    /// The object at which the paths of references start. If null, a path starts with the name of an object without a
    /// parent; see `newRoots`.
    SceneObject* root = nullptr;
    /// If set, error messages are added here instead of being logged.
    std::vector<std::string>* errors = nullptr;
    /// If set, the paths of `AssetRef` fields are added here.
    std::vector<AssetUse>* assets = nullptr;
    /// Only used if `root` is null: the objects without a parent in a scene that is being created. They are searched
    /// before the objects of all loaded scenes.
    std::span<SceneObject* const> newRoots;
    /// Whether to write enumerations as numbers, and vectors and colours as objects with the members x, y, z, w or r,
    /// g, b, a. Reading accepts both formats.
    bool usesMemberNames = false;

    void ReportError(std::string_view what) const;
    SceneObject* FindObject(const std::string& path) const;
    std::string PathOf(const SceneObject& object) const;
};

/// Operations on fields of one type.
struct FieldType {
    bool (*read)(const Json& json, void* value, FieldContext& context);
    Json (*write)(const void* value, const FieldContext& context);
    void (*copy)(void* to, const void* from);
    bool (*equal)(const void* a, const void* b);
    /// Makes references in the value point to the copies of their objects. References to objects without a copy don't
    /// change.
    void (*remap)(void* value, const CopyMap& copies);
    /// Returns whether the value is a null reference to an object or component.
    bool (*isNullReference)(const void* value);
    /// Only for tests. If the value is a reference, sets it to `host` or to a component that is added to `host`.
    void (*fillForTest)(void* value, SceneObject& host);
    /// The names of an enumeration's values, if it is stored by name.
    std::span<const std::string_view> names;
};

struct StoredField {
    std::string name;
    void* (*at)(void* owner);
    const FieldType* type;
    ptrdiff_t shift = 0;

    void* Of(void* owner) const { return at(static_cast<char*>(owner) + shift); }
    const void* Of(const void* owner) const { return Of(const_cast<void*>(owner)); }
};

/// A type's stored fields, declared with `FIELDS`. Used for reading, writing, copying and comparing objects.
class FieldList {
public:
    explicit FieldList(std::vector<StoredField> fields) : mFields(std::move(fields)) {}
    FieldList(const FieldList& base, ptrdiff_t shift, std::vector<StoredField> fields);

    const std::vector<StoredField>& All() const { return mFields; }

    using Names = std::initializer_list<std::string_view>;

    /// Reads the fields that `json` contains. Fields that are missing in `json` keep their values. Reports and skips
    /// unknown fields and invalid values. Ignores the members named in `others`, which the caller reads itself.
    bool Read(const Json& json, void* owner, FieldContext& context, Names others = {}) const;
    /// If `defaults` is set, only writes fields whose values differ from the defaults.
    Json::Members Write(const void* owner, const FieldContext& context, const void* defaults = nullptr) const;
    void Copy(void* to, const void* from) const;
    bool Equal(const void* a, const void* b) const;
    void Remap(void* owner, const CopyMap& copies) const;

private:
    std::vector<StoredField> mFields;
};

/// Returns the name under which a member is stored: "seatCount" for `mSeatCount`, "_ShootDistance" for
/// `ShootDistance_`, and the unchanged name for all others.
std::string StoredName(std::string_view member);

template <class T>
concept HasFields = requires { T::Fields(); };

/// Reads a struct with `FIELDS` from JSON. If the text is malformed, logs an error and returns nothing.
template <HasFields T>
std::optional<T> ReadRecord(std::string_view text, const std::string& file);
template <HasFields T>
std::string PrintRecord(const T& record) {
    return Json(T::Fields().Write(&record, {})).Print();
}

}  // namespace Quillory

#include "engine/content/FieldTypes.h"

/// Declares a type's stored fields, inside the type: `FIELDS(Seat, count, owner)`.
#define FIELDS(Type, ...)                                                                      \
    static const ::Quillory::FieldList& Fields() {                                             \
        using Owner [[maybe_unused]] = Type;                                                   \
        static const ::Quillory::FieldList list(                                               \
            std::vector<::Quillory::StoredField>{QUILLORY_EACH(QUILLORY_FIELD, __VA_ARGS__)}); \
        return list;                                                                           \
    }

/// Use this instead of `FIELDS` if the base class also has stored fields. Only list the fields of the type itself.
#define FIELDS_AND_BASE(Type, Base, ...)                                                                   \
    static const ::Quillory::FieldList& Fields() {                                                         \
        using Owner [[maybe_unused]] = Type;                                                               \
        static const ::Quillory::FieldList list(Base::Fields(), ::Quillory::BaseShift<Type, Base>(),       \
                                                {__VA_OPT__(QUILLORY_EACH(QUILLORY_FIELD, __VA_ARGS__))}); \
        return list;                                                                                       \
    }

#define QUILLORY_FIELD(member)                                                                        \
    ::Quillory::StoredField{::Quillory::StoredName(#member),                                          \
                            [](void* owner) -> void* { return &static_cast<Owner*>(owner)->member; }, \
                            &::Quillory::kFieldType<decltype(Owner::member)>},
