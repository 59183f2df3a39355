#include "protocol/codec/MessageType.h"

namespace Quillory {

const Field* MessageType::Find(uint64_t number) const {
    // Most types number their fields without gaps, so first try the index that follows from the number.
    if (number - 1 < fields.size() && fields[number - 1].number == number) return &fields[number - 1];
    const auto numberOf = [](const Field& field) { return uint64_t{field.number}; };
    const auto found = std::ranges::lower_bound(fields, number, {}, numberOf);
    return found != fields.end() && found->number == number ? &*found : nullptr;
}

const Field* MessageType::Find(std::string_view fieldName) const {
    const auto found = std::ranges::find(fields, fieldName, &Field::name);
    return found != fields.end() ? &*found : nullptr;
}

const EnumMember* EnumType::Find(int32_t value) const {
    const auto found = std::ranges::find(members, value, &EnumMember::value);
    return found != members.end() ? &*found : nullptr;
}

}  // namespace Quillory
