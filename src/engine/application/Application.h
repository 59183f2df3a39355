#pragma once

#include <string>
#include <string_view>

#include "engine/application/Language.h"

namespace Quillory {

enum class Platform { Linux, Windows, Mac, Android, IPhone, TvOS, WebGL };

/// The device as it names itself.
struct Device {
    std::string model;
    std::string name;
    /// Name and version.
    std::string operatingSystem;
    int processorCount = 1;
};

/// What the game asks of the system that it runs on, and what it is told. A window follows these values; headless they
/// are only kept, and a test sets what it likes.
struct Application {
    Application();

    static Application& Current();
    /// Asks the main loop to tell the components and to end after this frame.
    static void Quit() { Current().quitRequested = true; }
    /// Ends the run with an error line and an exit code other than 0: the game cannot go on.
    static void Fail(std::string_view why);

    bool runInBackground = false;
    /// Frames per second; 0 for as many as the device makes.
    int targetFrameRate = 0;
    /// How many pictures of the screen each frame waits for; 0 does not wait.
    int verticalSync = 0;
    bool screenSleeps = true;
    /// Whether a development build shows its errors on the screen.
    bool developerConsole = false;
    /// Without a window nobody can answer a question.
    bool headless = false;
    /// Whether the way to the internet is a carrier's data network.
    bool carrierNetwork = false;
    bool quitRequested = false;
    int exitCode = 0;

    Platform platform = Platform::Linux;
    SystemLanguage language = SystemLanguage::English;
    Device device;
};

}  // namespace Quillory
