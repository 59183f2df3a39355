#pragma once

#include <span>

#include "engine/content/FieldList.h"

namespace Quillory {

/// Returns the index of a name in the list. `json` may also contain the index itself.
std::optional<size_t> ReadEnumName(const Json& json, std::span<const std::string_view> names);

}  // namespace Quillory

/// Lets fields store an enumeration by name, for example with `ENUM_NAMES(Size, "small", "large")`. The enumeration's
/// values must count up from 0. Use this at namespace level, before the first `FIELDS` that contain the enumeration.
#define ENUM_NAMES(Type, ...)                                                                 \
    template <>                                                                               \
    struct FieldValue<Type> {                                                                 \
        static constexpr std::string_view kNames[] = {__VA_ARGS__};                           \
        static bool Read(const Json& json, Type& value, FieldContext&) {                      \
            const std::optional<size_t> index = ReadEnumName(json, kNames);                   \
            if (index) value = static_cast<Type>(*index);                                     \
            return index.has_value();                                                         \
        }                                                                                     \
        static Json Write(const Type& value, const FieldContext& context) {                   \
            const auto index = static_cast<size_t>(value);                                    \
            if (context.usesMemberNames || index >= std::size(kNames)) return int64_t(value); \
            return std::string(kNames[index]);                                                \
        }                                                                                     \
    };
