#pragma once

#include <string>

#include "engine/base/Delegate.h"

namespace Quillory {

/// Hands an address to the system, which shows the page or the store. Only the schemes of the setting "open-schemes"
/// pass, and the address is one argument of the program that opens it, never part of a command line.
struct AppOpener {
    /// A phone's host application that fetches and installs a package by itself; true when it took the job.
    Delegate<bool(const std::string& url)> installer;
    /// Opens an address in place of the system; for tests.
    Delegate<void(const std::string& url)> opener;

    static bool Open(const std::string& url);
    static bool Download(const std::string& url);
    /// The last piece of the application's identifier.
    static std::string PackageName();
};

}  // namespace Quillory
