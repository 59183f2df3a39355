#pragma once

#include <cstdint>
#include <variant>

#include "core/collections/OrderedMap.h"
#include "engine/base/Life.h"

namespace Quillory {

using EventValue = std::variant<std::monostate, std::string, int64_t, bool, double>;

/// The value as a text; empty for a missing value.
std::string ToText(const EventValue& value);

/// What an event tells. Scripts hold the very map that they were given.
class EventProperties final : public OrderedMap<EventValue>, public Tracked {
public:
    using OrderedMap::OrderedMap;

    /// The value of a key as a text; empty for a missing key.
    std::string Text(const std::string& key) const;
    /// Takes over the other's entries.
    void Merge(const EventProperties& other);
};

struct TelemetryEvent {
    std::string name;
    EventProperties properties;
};

}  // namespace Quillory
