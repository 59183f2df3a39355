#pragma once

#include <string>

#include "engine/base/Delegate.h"

namespace Quillory {

/// Opens URLs with the operating system, for example in a browser or the app store. Only the schemes in the setting
/// "open-schemes" are allowed. The URL is passed as a single argument, never through a shell.
struct AppOpener {
    /// Asks the phone's host application to download and install a package. Returns whether the host accepted the
    /// request.
    Delegate<bool(const std::string& url)> installer;
    /// For tests: if set, called with each URL instead of opening it.
    Delegate<void(const std::string& url)> opener;

    static bool Open(const std::string& url);
    static bool Download(const std::string& url);
    /// Returns the last part of the application's identifier: "game" for "com.example.game".
    static std::string PackageName();
};

}  // namespace Quillory
