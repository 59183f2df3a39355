#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Quillory::PbProtocol {
struct ClientInfo;
}

/// Functions that describe the build and the device. Functions that only scripts use are in the .cpp file.
namespace Quillory {

constexpr bool IsEditor() {
    return false;
}
constexpr bool IsDistributionVersion() {
    return false;
}
constexpr bool IsDiskFull(uint32_t /*remainSize*/) {
    return false;
}
namespace Util {
/// Returns "ANDROID" in every build. Not to be confused with the engine's enumeration `Platform`.
inline std::string Platform() {
    return "ANDROID";
}
}  // namespace Util
bool isApplePlatform();

/// Returns information about the device and the installed version. Scripts send it to the servers.
PbProtocol::ClientInfo GetClientInfo();
/// Returns the device model or, for older iPhones, the marketing name. "0" if the model is unknown.
std::string GetDeviceModule();

bool NetAvailable();
bool IsWifi();
/// Resolves a host name to IP addresses; empty on failure. Blocks until the DNS server responds.
std::vector<std::string> GetIp(const std::string& tUrl);
bool IsIP(std::string_view ip);
/// Converts an IPv4 address to a number with the first octet in the lowest byte. Throws `Error` if the address is
/// invalid.
int32_t IpAddr2Int(const std::string& ipAddr);

inline void BuglyLog(std::string_view) {}
void BuglyError(std::string_view msg);
void BuglyReportException(std::string_view name, std::string_view message, std::string_view stackTrace);
inline void StartQGameKitLive() {}
inline void EnableMultiTouch(bool) {}

void UnloadUnusedAssets();
/// Destroys cached UI materials, and frees unused memory.
void ClearMemory();
bool IsForceTutorialFinished();

}  // namespace Quillory
