#pragma once

#include "engine/base/Format.h"
#include "engine/content/Json.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// What reading and writing fields needs to know: the place for messages, and the tree that references point into.
struct FieldContext {
    /// File and path inside it, such as "Hero.json: children[2].Seat".
    std::string place;
    SceneObject* root = nullptr;
    /// Collects the messages in place of the log when set.
    std::vector<std::string>* complaints = nullptr;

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
    /// Gives a reference something to point to; for tests.
    void (*fill)(void* value, SceneObject& host);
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

private:
    std::vector<StoredField> mFields;
};

/// `mSeatCount` is stored as "seatCount", every other name as it stands.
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
        using Owner = Type;                                                                    \
        static const ::Quillory::FieldList list({QUILLORY_EACH(QUILLORY_FIELD, __VA_ARGS__)}); \
        return list;                                                                           \
    }

/// The same for a type that adds fields to those of its base.
#define FIELDS_AND_BASE(Type, Base, ...)                                                                      \
    static const ::Quillory::FieldList& Fields() {                                                            \
        using Owner = Type;                                                                                   \
        static const ::Quillory::FieldList list(Base::Fields(), ::Quillory::BaseShift<Type, Base>(),          \
                                                {__VA_OPT__(QUILLORY_EACH(QUILLORY_FIELD, __VA_ARGS__))});    \
        return list;                                                                                          \
    }

#define QUILLORY_FIELD(member)                                                                        \
    ::Quillory::StoredField{::Quillory::StoredName(#member),                                          \
                            [](void* owner) -> void* { return &static_cast<Owner*>(owner)->member; }, \
                            &::Quillory::kFieldType<decltype(Owner::member)>},

#define QUILLORY_EACH(macro, ...) __VA_OPT__(QUILLORY_EXPAND(QUILLORY_EACH_NEXT(macro, __VA_ARGS__)))
#define QUILLORY_EACH_NEXT(macro, first, ...) macro(first) __VA_OPT__(QUILLORY_EACH_AGAIN QUILLORY_PARENS(macro, __VA_ARGS__))
#define QUILLORY_EACH_AGAIN() QUILLORY_EACH_NEXT
#define QUILLORY_PARENS ()
#define QUILLORY_EXPAND(...) QUILLORY_EXPAND4(QUILLORY_EXPAND4(QUILLORY_EXPAND4(QUILLORY_EXPAND4(__VA_ARGS__))))
#define QUILLORY_EXPAND4(...) QUILLORY_EXPAND3(QUILLORY_EXPAND3(QUILLORY_EXPAND3(QUILLORY_EXPAND3(__VA_ARGS__))))
#define QUILLORY_EXPAND3(...) QUILLORY_EXPAND2(QUILLORY_EXPAND2(QUILLORY_EXPAND2(QUILLORY_EXPAND2(__VA_ARGS__))))
#define QUILLORY_EXPAND2(...) __VA_ARGS__
