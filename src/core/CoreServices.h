#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/base/Delegate.h"

namespace Quillory {

class Routine;

using TelemetryProperties = std::map<std::string, std::string>;
using TextCallback = Delegate<void(const std::string&)>;

/// Callbacks into later layers, which the core must not include. Set at start-up, or by tests, in
/// `Runtime::State<CoreServices>()`.
struct CoreServices {
    /// Returns the bytes of an asset by its relative path without extension; nullopt if there is no such asset.
    Delegate<std::optional<std::string>(const std::string& path)> assetBytes;
    /// Sends a telemetry event: its number, tag and properties.
    Delegate<void(int event, const std::string& tag, const TelemetryProperties&)> telemetry;
    /// Returns the localized text for a key from the given table, or the key itself if the table doesn't have it.
    Delegate<std::string(const std::string& key, const std::string& table)> localText;
    /// Returns whether the player logged in from mainland China, where players' texts are filtered.
    Delegate<bool()> loginIfInChina;
    /// Returns a coroutine that downloads a page. It passes the page's text to `callback`, or an error message to
    /// `errCallback`.
    Delegate<Routine(TextCallback callback, TextCallback errCallback, std::string path)> webRequest;
};

}  // namespace Quillory
