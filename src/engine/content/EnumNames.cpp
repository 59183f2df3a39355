#include "engine/content/EnumNames.h"

namespace Quillory {

std::optional<size_t> ReadEnumName(const Json& json, std::span<const std::string_view> names) {
    size_t index = names.size();
    if (const std::string* name = json.Text()) index = std::ranges::find(names, *name) - names.begin();
    if (const int64_t* number = std::get_if<int64_t>(&json.value)) index = static_cast<size_t>(*number);
    return index < names.size() ? std::optional(index) : std::nullopt;
}

}  // namespace Quillory
