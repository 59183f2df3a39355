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

/// An asset that a stored field names.
struct AssetUse {
    std::string path;
    const AssetClass* type;
    /// The field, as complaints name it.
    std::string place;
};

/// From the objects, transforms and components of a tree to those of its copy.
using CopyMap = std::unordered_map<const Tracked*, Tracked*>;

/// What reading and writing fields needs to know: the place for messages, and the tree that references point into.
struct FieldContext {
    /// File and path inside it, such as "Hero.json: children[2].Seat".
    std::string place;
    SceneObject* root = nullptr;
    /// Collects the messages in place of the log when set.
    std::vector<std::string>* complaints = nullptr;
    /// Collects the paths of `AssetRef` fields when set.
    std::vector<AssetUse>* assets = nullptr;
    /// Without a root, paths start at a loaded root; these are tried first.
    std::span<SceneObject* const> roots;
    /// Writes enumerations as numbers, vectors and colours as objects of x, y, z, w or r, g, b, a. Both forms are read.
    bool namesComponents = false;

    void Complain(std::string_view what) const;
    SceneObject* FindObject(const std::string& path) const;
    std::string PathOf(const SceneObject& object) const;
};

/// The steps for one type of field.
struct FieldType {
    bool (*read)(const Json& json, void* value, FieldContext& context);
    Json (*write)(const void* value, const FieldContext& context);
    void (*copy)(void* to, const void* from);
    bool (*equal)(const void* a, const void* b);
    /// Points the references in the value at the copies of their objects; those without a copy stay.
    void (*remap)(void* value, const CopyMap& copies);
    /// Whether the value is a reference to an object or component that leads nowhere.
    bool (*dangles)(const void* value);
    /// Gives a reference something to point to; for tests.
    void (*fill)(void* value, SceneObject& host);
    /// The values of an enumeration that is stored by name.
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

/// The fields of one type, named once with `FIELDS`; serves reading, writing, copying and comparing.
class FieldList {
public:
    explicit FieldList(std::vector<StoredField> fields) : mFields(std::move(fields)) {}
    FieldList(const FieldList& base, ptrdiff_t shift, std::vector<StoredField> fields);

    const std::vector<StoredField>& All() const { return mFields; }

    using Names = std::initializer_list<std::string_view>;

    /// Fields that the text lacks keep their values. Unknown and misfit ones are complaints; the others are still read.
    /// `others` are members that the caller reads itself.
    bool Read(const Json& json, void* owner, FieldContext& context, Names others = {}) const;
    /// Leaves out what equals the defaults, when they are given.
    Json::Members Write(const void* owner, const FieldContext& context, const void* defaults = nullptr) const;
    void Copy(void* to, const void* from) const;
    bool Equal(const void* a, const void* b) const;
    void Remap(void* owner, const CopyMap& copies) const;

private:
    std::vector<StoredField> mFields;
};

/// `mSeatCount` is stored as "seatCount", `ShootDistance_` as "_ShootDistance", every other name as it stands.
std::string StoredName(std::string_view member);

template <class T>
concept HasFields = requires { T::Fields(); };

/// A record in a text of its own; none, and an error line, when the text is broken.
template <HasFields T>
std::optional<T> ReadRecord(std::string_view text, const std::string& file);
template <HasFields T>
std::string PrintRecord(const T& record) {
    return Json(T::Fields().Write(&record, {})).Print();
}

}  // namespace Quillory

#include "engine/content/FieldTypes.h"

/// Names the stored fields inside a type: `FIELDS(Seat, count, owner)`.
#define FIELDS(Type, ...)                                                                      \
    static const ::Quillory::FieldList& Fields() {                                             \
        using Owner [[maybe_unused]] = Type;                                                   \
        static const ::Quillory::FieldList list(                                               \
            std::vector<::Quillory::StoredField>{QUILLORY_EACH(QUILLORY_FIELD, __VA_ARGS__)}); \
        return list;                                                                           \
    }

/// The same for a type that adds fields to those of its base.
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
