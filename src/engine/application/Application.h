#pragma once

#include <string>
#include <string_view>

#include "engine/application/Language.h"

namespace Quillory {

enum class Platform { Linux, Windows, Mac, Android, IPhone, TvOS, WebGL };

/// What the device reports about itself.
struct Device {
    std::string model;
    std::string name;
    /// Includes the version.
    std::string operatingSystem;
    int processorCount = 1;
};

/// The game's settings for the application, and facts about the platform. The settings only take effect in a window;
/// headless runs just store them. Tests may change any of these values.
struct Application {
    Application();

    static Application& Current();
    /// Ends the program after the current frame. The components are notified first.
    static void Quit() { Current().quitRequested = true; }
    /// Logs an error and ends the program with a non-zero exit code. For errors after which the game can't continue.
    static void Fail(std::string_view why);

    bool runInBackground = false;
    /// Maximum number of frames per second; 0 for no limit.
    int targetFrameRate = 0;
    /// Number of display refreshes that each frame waits for; 0 turns vertical sync off.
    int verticalSync = 0;
    bool screenSleeps = true;
    /// Whether a development build shows its errors on the screen.
    bool developerConsole = false;
    /// Whether the game runs without a window, and therefore without a user who could answer questions.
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
