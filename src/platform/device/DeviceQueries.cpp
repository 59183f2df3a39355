#include "platform/device/DeviceQueries.h"

#include <arpa/inet.h>
#include <fstream>
#include <ifaddrs.h>
#include <net/if.h>
#include <netpacket/packet.h>
#include <random>
#include <sys/sysinfo.h>
#include <sys/utsname.h>

#include "core/Settings.h"
#include "core/strings/StringFunctions.h"
#include "engine/application/Application.h"
#include "engine/base/Format.h"
#include "engine/files/Preferences.h"

namespace Quillory {

namespace {

/// Calls `ask` with the addresses of all active network interfaces, except loopback. Returns the first non-empty
/// result.
template <class Ask>
std::string FindInterfaceAddress(Ask&& ask) {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return {};
    std::string result;
    for (const ifaddrs* entry = all; entry && result.empty(); entry = entry->ifa_next) {
        const bool isExternal = (entry->ifa_flags & IFF_UP) && !(entry->ifa_flags & IFF_LOOPBACK);
        if (isExternal && entry->ifa_addr) result = ask(*entry->ifa_addr);
    }
    freeifaddrs(all);
    return result;
}

std::string IPv4(const sockaddr& address) {
    if (address.sa_family != AF_INET) return {};
    char text[INET_ADDRSTRLEN] = {};
    inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in&>(address).sin_addr, text, sizeof text);
    return text;
}

std::string Mac(const sockaddr& address) {
    if (address.sa_family != AF_PACKET) return {};
    const auto& link = reinterpret_cast<const sockaddr_ll&>(address);
    const size_t length = std::min<size_t>(link.sll_halen, sizeof link.sll_addr);
    return HexText({reinterpret_cast<const char*>(link.sll_addr), length}, "0123456789ABCDEF");
}

std::string NewId() {
    std::random_device random;
    std::string id;
    for (int i = 0; i < 4; ++i) id += Format("{0:X8}", random());
    return id;
}

/// Return values of `GetCountryCode`, indexed by `SystemLanguage`. Despite the function's name, most of them are
/// language codes.
constexpr const char* kCountries[] = {"AF", "ara", "EU", "BY",  "BG", "CA", "zh",  "CS", "DA",  "NL",  "en",
                                      "ET", "FO",  "FI", "fra", "de", "EL", "IW",  "HU", "IS",  "ind", "IT",
                                      "jp", "kor", "LV", "LT",  "NO", "PL", "pt",  "RO", "ru",  "SH",  "SK",
                                      "SL", "spa", "SV", "th",  "TR", "UK", "vie", "zh", "cht", "en"};
static_assert(std::size(kCountries) == static_cast<size_t>(SystemLanguage::Unknown) + 1);

}  // namespace

std::string DeviceQueries::DeviceId() {
    std::string id = Settings::Get("device-id");
    if (id.empty()) id = Preferences::GetString("DeviceId");
    if (!id.empty()) return id;
    id = NewId();
    Preferences::SetString("DeviceId", id);
    Preferences::Save();
    return id;
}

std::string DeviceQueries::GetIPAddress() {
    return FindInterfaceAddress(&IPv4);
}

std::string DeviceQueries::GetMacAddress() {
    return FindInterfaceAddress(&Mac);
}

std::string DeviceQueries::GetNetType() {
    if (Application::Current().carrierNetwork) return "3G/4G";
    return GetIPAddress().empty() ? "" : "wifi";
}

std::string DeviceQueries::GetCountryCode(SystemLanguage language) {
    return kCountries[static_cast<size_t>(language)];
}

std::string DeviceQueries::DeviceType() {
    const Platform platform = Application::Current().platform;
    if (platform == Platform::TvOS) return "Console";
    return platform == Platform::Android || platform == Platform::IPhone ? "Handheld" : "Desktop";
}

std::string DeviceQueries::ProcessorType() {
    std::ifstream file("/proc/cpuinfo");
    for (std::string line; std::getline(file, line);) {
        if (line.starts_with("model name")) return line.substr(std::min(line.find(':') + 2, line.size()));
    }
    // On 64-bit ARM, the file doesn't contain a name. Return the architecture, such as "aarch64".
    utsname system{};
    return ::uname(&system) == 0 ? system.machine : "";
}

int DeviceQueries::SystemMemoryMegabytes() {
    struct sysinfo system {};
    return ::sysinfo(&system) == 0 ? static_cast<int>(system.totalram * system.mem_unit >> 20) : 0;
}

std::string DeviceQueries::Manufacturer() {
    std::ifstream file("/sys/class/dmi/id/sys_vendor");
    std::string name;
    std::getline(file, name);
    return name;
}

}  // namespace Quillory
