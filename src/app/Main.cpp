#include <cstdio>
#include <fcntl.h>
#include <unistd.h>

#include "app/ContentCheck.h"
#include "app/DeviceFolder.h"
#include "app/MainLoop.h"
#include "app/launch/PlayCG.h"
#include "app/launch/Wiring.h"
#include "engine/application/Application.h"
#include "engine/base/Console.h"
#include "engine/base/Runtime.h"
#include "engine/files/Folders.h"
#include "engine/scene/FrameLoop.h"

static int ReportContent() {
    using namespace Quillory;
    Debug::SetConsoleOutput(false);
    const std::vector<std::string> faults = CheckContent();
    for (const std::string& fault : faults) std::fprintf(stderr, "%s\n", Console::Plain(fault).c_str());
    FrameLoop::Shutdown();
    Runtime::Reset();
    return faults.empty() ? 0 : 1;
}

/// Opens /dev/null for each standard stream that is closed. Otherwise, the next file or socket would take the stream's
/// number, and receive everything that is printed.
static void OpenClosedStreams() {
    int stream = 0;
    while (stream >= 0 && stream <= STDERR_FILENO) stream = ::open("/dev/null", O_RDWR);
    ::close(stream);
}

/// Prints why the game can't start, releases everything that was created until now, and returns the exit code.
static int Refuse(const std::string& reason) {
    std::fprintf(stderr, "%s\n", reason.c_str());
    Quillory::Runtime::Reset();
    return 2;
}

int main(int count, char** arguments) {
    using namespace Quillory;
    OpenClosedStreams();

    const Options options = Options::Parse(count, arguments);
    if (!options.message.empty()) {
        // The text is the requested help or, with an exit code, an error.
        std::fputs(options.message.c_str(), options.exitCode ? stderr : stdout);
        return options.exitCode;
    }

    if (!options.installed.empty()) Folders::SetApplicationData(options.installed);
    if (options.checkContent) return ReportContent();

    // Make sure that nothing else uses the folder for the player's data, such as another running game.
    if (!options.data.empty()) Folders::SetPersistentData(options.data);
    const std::string refusal = ClaimDeviceFolder(Folders::PersistentData());
    if (!refusal.empty()) {
        return Refuse(refusal);
    }

    std::unique_ptr<Display> display;
    try {
        display = OpenDisplay(options);
    } catch (const Error& error) {
        return Refuse(std::string(error.what()) + ". Start with --headless to run without a window.");
    }
    Application::Current().headless = options.headless;

    // Set the callbacks between the layers of the code. Then create the game's first component, which starts everything
    // else once the main loop runs.
    WireLayers();
    SceneObject::Create("PlayCG").AddComponent<PlayCG>();
    return RunMainLoop(options, std::move(display));
}
