#include "core/Settings.h"

#include <cstdlib>

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

constexpr Settings::Entry kSettings[] = {
    {"platform", "Android", "name of the platform in the update server's paths"},
    {"update-server", "", "address of the update server; if empty, the one in the version file"},
    {"update-answer", "no", "how a game without a window answers questions during an update: yes or no"},
    {"developer-network", "",
     "address that only responds in the developers' network; if it does, the debug console is enabled"},
    {"device-id", "", "ID of this device for the services; if empty, one is generated at the first start"},
    {"open-schemes", "http,https,market", "URL schemes that the game may ask the system to open"},
    {"application-id", "com.quillory.game", "ID of the application in the store"},
    {"language", "", "language for the first start, such as ko_KR; if empty, that of the system"},
    {"mouse-gain", "30", "mouse sensitivity in battles, in percent"},
    {"test-server", "",
     "address of the test server for the sample game: [kcp:]HOST:PORT; by default, ./run starts one"},
    {"autoplay", "", "battle of the sample game that plays automatically, such as mode1; the game quits afterwards"},
    {"log-file", "no", "whether to log timing and control flow in the folder Log: yes or no"},
    {"notice-url", "", "address of the notices, ending in /notice/get-text-notice; used if the version file has none"},
    {"notice-key", "", "key that signs requests for notices"},
    {"analytics-app-id", "", "ID of the game for product analytics"},
    {"analytics-url", "", "address of the product analytics service"},
    {"cloud-log-region", "ap-singapore", "region of the cloud log"},
    {"cloud-log-secret-id", "", "ID of the secret key for the cloud log"},
    {"cloud-log-secret-key", "", "secret key for the cloud log"},
    {"cloud-log-topic", "", "topic of the game in the cloud log"},
    {"attribution-key", "", "developer key for the attribution service"},
    {"attribution-store-id", "", "ID of the game in its store, for the attribution service"},
    {"attribution-analytics-id", "",
     "like analytics-app-id, but for the player ID that is sent to the attribution service"},
    {"ads-key", "", "key of the game for the ad network"},
    {"cipher-key", "", "key for the class Coder, which the game doesn't use: 8 bytes as hexadecimal digits"},
    {"cipher-vector", "", "initialization vector for the class Coder: 8 bytes as hexadecimal digits"},
};

struct ChosenSettings {
    std::unordered_map<std::string_view, std::string> values;
};

const Settings::Entry* Find(std::string_view name) {
    const auto* found = std::find_if(std::begin(kSettings), std::end(kSettings),
                                     [&](const Settings::Entry& entry) { return entry.name == name; });
    return found == std::end(kSettings) ? nullptr : found;
}

}  // namespace

std::span<const Settings::Entry> Settings::All() {
    return kSettings;
}

std::string Settings::Get(std::string_view name) {
    const Entry* entry = Find(name);
    if (!entry) {
        Debug::LogError("No setting {0}", name);
        return {};
    }
    const auto& values = Runtime::State<ChosenSettings>().values;
    const auto chosen = values.find(entry->name);
    return chosen == values.end() ? std::string(entry->default_) : chosen->second;
}

bool Settings::Set(std::string_view name, std::string value) {
    const Entry* entry = Find(name);
    if (entry) Runtime::State<ChosenSettings>().values[entry->name] = std::move(value);
    return entry;
}

std::string Settings::EnvironmentVariableOf(std::string_view name) {
    std::string variable = "QUILLORY_";
    for (const char letter : name) variable += letter == '-' ? '_' : static_cast<char>(std::toupper(letter));
    return variable;
}

void Settings::ReadEnvironment() {
    for (const Entry& entry : kSettings) {
        if (const char* value = std::getenv(EnvironmentVariableOf(entry.name).c_str())) Set(entry.name, value);
    }
}

}  // namespace Quillory
