#include <cstdio>

#include "app/DeviceFolder.h"
#include "app/MainLoop.h"
#include "app/launch/PlayCG.h"
#include "app/launch/Wiring.h"
#include "engine/application/Application.h"
#include "engine/files/Folders.h"

int main(int count, char** arguments) {
    using namespace Quillory;
    Options options = Options::Parse(count, arguments);
    if (options.message.empty()) {
        if (!options.installed.empty()) Folders::SetApplicationData(options.installed);
        if (!options.data.empty()) Folders::SetPersistentData(options.data);
        options.message = ClaimDeviceFolder(Folders::PersistentData());
        if (!options.message.empty()) options.message += "\n", options.exitCode = 2;
    }
    if (!options.message.empty()) {
        std::fputs(options.message.c_str(), options.exitCode ? stderr : stdout);
        return options.exitCode;
    }
    // There is no window yet, so nobody can answer.
    Application::Current().headless = true;
    WireLayers();
    SceneObject::Create("PlayCG").AddComponent<PlayCG>();
    return RunMainLoop(options);
}
