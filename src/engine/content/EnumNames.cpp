#include "engine/content/EnumNames.h"

namespace Quillory {

std::optional<size_t> ReadEnumName(const Json& json, std::span<const std::string_view> names) {
    size_t place = names.size();
    if (const std::string* name = json.Text()) place = std::ranges::find(names, *name) - names.begin();
    if (const int64_t* number = std::get_if<int64_t>(&json.value)) place = static_cast<size_t>(*number);
    return place < names.size() ? std::optional(place) : std::nullopt;
}

}  // namespace Quillory
