#include "platform/store/AppOpener.h"

#include <spawn.h>
#include <sys/wait.h>

#include "core/settings/Settings.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

extern char** environ;

namespace Quillory {

namespace {

bool IsAllowed(const std::string& url) {
    const size_t colon = url.find("://");
    if (colon == url.npos) return false;
    const std::string schemes = "," + Settings::Get("open-schemes") + ",";
    return schemes.find("," + url.substr(0, colon) + ",") != schemes.npos;
}

void OpenWithSystem(const std::string& url) {
    if (Application::Current().headless) return Debug::LogWarning("To open: {0}", url);
    std::string program = "xdg-open", address = url;
    char* arguments[] = {program.data(), address.data(), nullptr};
    pid_t child = 0;
    if (posix_spawnp(&child, program.c_str(), nullptr, nullptr, arguments, environ) != 0) {
        return Debug::LogError("Cannot open {0}", url);
    }
    // It hands the address on and ends at once.
    waitpid(child, nullptr, 0);
}

}  // namespace

bool AppOpener::Open(const std::string& url) {
    if (!IsAllowed(url)) {
        Debug::LogError("Not an address to open: {0}", url);
        return false;
    }
    const auto& opener = Runtime::State<AppOpener>().opener;
    opener ? opener(url) : OpenWithSystem(url);
    return true;
}

bool AppOpener::Download(const std::string& url) {
    const auto& installer = Runtime::State<AppOpener>().installer;
    return IsAllowed(url) && installer && installer(url);
}

std::string AppOpener::PackageName() {
    const std::string identifier = Settings::Get("application-id");
    return identifier.substr(identifier.rfind('.') + 1);
}

}  // namespace Quillory
