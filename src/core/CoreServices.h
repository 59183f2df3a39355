#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/base/Delegate.h"

namespace Quillory {

class Routine;

using TelemetryProperties = std::map<std::string, std::string>;
using TextCallback = Delegate<void(const std::string&)>;

/// What the core needs of later layers. They put their own in at start-up, tests a fake:
/// `Runtime::State<CoreServices>()`.
struct CoreServices {
    /// The bytes of an asset by its relative path without extension; none when there is no such asset.
    Delegate<std::optional<std::string>(const std::string& path)> assetBytes;
    /// Reports an event to the telemetry: the event's number, its tag and its properties.
    Delegate<void(int event, const std::string& tag, const TelemetryProperties&)> telemetry;
    /// The text of a key in the language of the game, from the named table; the key itself when that has none.
    Delegate<std::string(const std::string& key, const std::string& table)> localText;
    /// Whether the channel reports a login in mainland China; players' texts are filtered only then.
    Delegate<bool()> loginIfInChina;
    /// Gets what stands at an address, and hands it to the first callback, or the failure to the second.
    Delegate<Routine(TextCallback callback, TextCallback errCallback, std::string path)> webRequest;
};

}  // namespace Quillory
