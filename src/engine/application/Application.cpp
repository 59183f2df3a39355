/*
 * Collects the language and the device facts when the `Application` state is constructed, and
 * handles fatal errors. The readers try their sources in order and use a default if none gives an
 * answer. `Fail` only logs and sets fields of the current state, so it returns to its caller.
 */
#include "engine/application/Application.h"

#include <cstdlib>
#include <fstream>
#include <sys/utsname.h>
#include <thread>

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

std::string ModelOfDevice() {
    // Boards with a device tree have the first file, PCs the second.
    for (const char* path : {"/proc/device-tree/model", "/sys/class/dmi/id/product_name"}) {
        std::ifstream file(path);
        std::string model;
        std::getline(file, model, '\0');
        // If the file can't be read or holds only spaces and line feeds, the search returns
        // `npos`. Adding 1 wraps that to 0, which empties the text.
        model.resize(model.find_last_not_of("\n ") + 1);
        if (!model.empty()) return model;
    }
    return "PC";
}

Device ReadDevice() {
    Device device;
    device.model = ModelOfDevice();
    utsname system{};
    if (uname(&system) == 0) {
        device.name = system.nodename;
        device.operatingSystem = std::string(system.sysname) + " " + system.release;
    }
    // The library may return 0 if it can't determine the number.
    device.processorCount = std::max(1u, std::thread::hardware_concurrency());
    return device;
}

SystemLanguage ReadLanguage() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* locale = std::getenv(name);
        if (locale && *locale) return LanguageOfLocale(locale);
    }
    return SystemLanguage::Unknown;
}

}  // namespace

Application::Application() : language(ReadLanguage()), device(ReadDevice()) {}

void Application::Fail(std::string_view why) {
    Debug::SetEnabled(true);  // Scripts may have disabled the log.
    Debug::LogError(why);
    Current().exitCode = 1;
    Quit();
}

Application& Application::Current() {
    return Runtime::State<Application>();
}

}  // namespace Quillory
