/*
 * Looks up message and enum types in the generated tables: by key with a binary search, by name
 * through a hash map built on first use.
 */
#include "protocol/types/MessageLibrary.h"

#include "protocol/messages/Library.tables.h"

namespace Quillory::MessageLibrary {

namespace {

// The types must be sorted by key. The lower bound may be a larger key, hence the second
// comparison: with keys 3 and 7, a search for 5 finds 7 and returns null.
template <class Type>
const Type* FindKey(std::span<const Type* const> types, int32_t key) {
    const auto found = std::ranges::lower_bound(types, key, {}, &Type::key);
    return found != types.end() && (*found)->key == key ? *found : nullptr;
}

}  // namespace

std::span<const MessageType* const> Messages() {
    return PbProtocol::MessageTypes;
}

std::span<const EnumType* const> Enums() {
    static const auto types = [] {
        std::array<const EnumType*, std::size(PbProtocol::EnumTypes)> all;
        std::ranges::transform(PbProtocol::EnumTypes, all.begin(), [](auto type) { return &type(); });
        return all;
    }();
    return types;
}

const MessageType* FindMessage(int32_t key) {
    return FindKey(Messages(), key);
}

const EnumType* FindEnum(int32_t key) {
    return FindKey(Enums(), key);
}

const MessageType* FindMessage(std::string_view name) {
    static const auto names = [] {
        // The keys are views of the types' own names. Of equal names, the first is kept.
        std::unordered_map<std::string_view, const MessageType*> all;
        for (const MessageType* type : Messages()) all.emplace(type->name, type);
        return all;
    }();
    const auto found = names.find(name);
    return found != names.end() ? found->second : nullptr;
}

}  // namespace Quillory::MessageLibrary
