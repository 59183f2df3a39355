#include "platform/store/AppOpener.h"

#include <spawn.h>
#include <sys/wait.h>
#include <thread>

#include "core/Settings.h"
#include "core/strings/StringFunctions.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

extern char** environ;

namespace Quillory {

namespace {

bool IsAllowed(const std::string& url) {
    const std::string scheme = url.substr(0, url.find("://"));
    const std::vector<std::string> allowed = SplitText(Settings::Get("open-schemes"), ",");
    if (scheme != url && std::find(allowed.begin(), allowed.end(), scheme) != allowed.end()) return true;
    Debug::LogError("Not an address to open: {0}", url);
    return false;
}

void OpenWithSystem(const std::string& url) {
    if (Application::Current().headless) return Debug::LogWarning("To open: {0}", url);
    std::string program = "xdg-open", address = url;
    char* arguments[] = {program.data(), address.data(), nullptr};
    pid_t child = 0;
    if (posix_spawnp(&child, program.c_str(), nullptr, nullptr, arguments, environ) != 0) {
        return Debug::LogError("Cannot open {0}", url);
    }
    // Wait in another thread: the process may run as long as the browser that it starts.
    std::thread([child] { waitpid(child, nullptr, 0); }).detach();
}

}  // namespace

bool AppOpener::Open(const std::string& url) {
    if (!IsAllowed(url)) return false;
    const auto& opener = Runtime::State<AppOpener>().opener;
    opener ? opener(url) : OpenWithSystem(url);
    return true;
}

bool AppOpener::Download(const std::string& url) {
    if (!IsAllowed(url)) return false;
    if (Runtime::State<AppOpener>().installer.CallOr(false, url)) return true;
    Debug::LogError("Nothing here installs {0}", url);
    return false;
}

std::string AppOpener::PackageName() {
    const std::string identifier = Settings::Get("application-id");
    return identifier.substr(identifier.rfind('.') + 1);
}

}  // namespace Quillory
