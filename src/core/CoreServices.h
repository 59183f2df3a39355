#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/base/Delegate.h"

namespace Quillory {

class Routine;

using TelemetryProperties = std::map<std::string, std::string>;
using TextCallback = Delegate<void(const std::string&)>;

/// Callbacks to code on which the core must not depend, such as the asset system. Set at startup. Access them with
/// `Runtime::State<CoreServices>()`.
struct CoreServices {
    /// Returns the bytes of an asset, or nullopt if it doesn't exist. `path` is the asset path, without an extension.
    Delegate<std::optional<std::string>(const std::string& path)> assetBytes;
    /// Sends a telemetry event with the given number, tag and properties.
    Delegate<void(int event, const std::string& tag, const TelemetryProperties&)> telemetry;
    /// Returns the localized text for `key` from `table`, or the key itself if the table doesn't contain it.
    Delegate<std::string(const std::string& key, const std::string& table)> localText;
    /// Returns whether the player logged in from mainland China, where text written by players is filtered.
    Delegate<bool()> loginIfInChina;
    /// Returns a coroutine that downloads a web page and passes its text to `callback`, or an error message to
    /// `errCallback`.
    Delegate<Routine(TextCallback callback, TextCallback errCallback, std::string path)> webRequest;
};

}  // namespace Quillory
