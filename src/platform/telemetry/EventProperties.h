#pragma once

#include <cstdint>
#include <variant>

#include "core/collections/OrderedMap.h"
#include "engine/base/LifeHandle.h"

namespace Quillory {

using EventValue = std::variant<std::monostate, std::string, int64_t, bool, double>;

/// Converts a value to a string; empty if there is no value.
std::string ToText(const EventValue& value);

/// Properties of an event. Scripts hold references to this map, not copies.
class EventProperties final : public OrderedMap<EventValue>, public Tracked {
public:
    using OrderedMap::OrderedMap;

    /// Returns the value of a key as a string; empty if the key is missing.
    std::string Text(const std::string& key) const;
    /// Adds the entries of `other`, overwriting existing keys.
    void Merge(const EventProperties& other);
};

struct TelemetryEvent {
    std::string name;
    EventProperties properties;
};

}  // namespace Quillory
