#pragma once

#include <string>
#include <string_view>

#include "engine/application/Language.h"

namespace Quillory {

enum class Platform { Linux, Windows, Mac, Android, IPhone, TvOS, WebGL };

/// Device information from the operating system.
struct Device {
    std::string model;
    std::string name;
    /// Name and version of the operating system.
    std::string operatingSystem;
    int processorCount = 1;
};

/// Application settings and facts about the platform. Of the settings, only `targetFrameRate` has an effect without a
/// window. Tests may change any of these values.
struct Application {
    Application();

    static Application& Current();
    /// Ends the program after the current frame, and notifies the components first.
    static void Quit() { Current().quitRequested = true; }
    /// Logs a fatal error, and ends the program after the current frame with a nonzero exit code.
    static void Fail(std::string_view why);

    bool runInBackground = false;
    /// Maximum number of frames per second; 0 for the default of 60.
    int targetFrameRate = 0;
    /// Number of display refreshes per frame; 0 disables vertical sync.
    int verticalSync = 0;
    bool screenSleeps = true;
    /// Whether development builds should show errors on the screen. Only stored; nothing reads this value.
    bool developerConsole = false;
    /// Whether the game runs without a window. It then doesn't wait for a player to answer its questions.
    bool headless = false;
    /// Whether the device is connected through a mobile network.
    bool carrierNetwork = false;
    bool quitRequested = false;
    int exitCode = 0;

    Platform platform = Platform::Linux;
    SystemLanguage language = SystemLanguage::English;
    Device device;
};

}  // namespace Quillory
