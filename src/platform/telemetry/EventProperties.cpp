/*
 * Turns event values into text and combines property maps; in the text, a missing key and a key
 * without a value look the same.
 */
#include "platform/telemetry/EventProperties.h"

#include "engine/base/Format.h"

namespace Quillory {

std::string ToText(const EventValue& value) {
    return std::visit(
        []<class T>(const T& content) {
            if constexpr (std::is_same_v<T, std::monostate>) {
                return std::string();
            } else {
                return Format("{0}", content);
            }
        },
        value);
}

std::string EventProperties::Text(const std::string& key) const {
    const EventValue* value = Find(key);
    return value ? ToText(*value) : std::string();
}

void EventProperties::Merge(const EventProperties& other) {
    // An entry without a value overwrites too, so `other` can blank a key that had one.
    for (const auto& [key, value] : other) (*this)[key] = value;
}

}  // namespace Quillory
