#include <cstdio>

#include "app/MainLoop.h"
#include "engine/files/Folders.h"

int main(int count, char** arguments) {
    using namespace Quillory;
    const Options options = Options::Parse(count, arguments);
    if (!options.message.empty()) {
        std::fputs(options.message.c_str(), options.exitCode ? stderr : stdout);
        return options.exitCode;
    }
    if (!options.installed.empty()) Folders::SetApplicationData(options.installed);
    if (!options.data.empty()) Folders::SetPersistentData(options.data);
    return RunMainLoop(options);
}
