#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Quillory::PbProtocol {
struct ClientInfo;
}

/// What the game asks of its build and its device. What only scripts ask stands in the source.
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
/// The name under which scripts know every build. `Platform` alone is the engine's enumeration.
inline std::string Platform() {
    return "ANDROID";
}
}  // namespace Util
bool isApplePlatform();

PbProtocol::ClientInfo GetClientInfo();
/// The name under which an older iPhone was sold, else the model; "0" for none.
std::string GetDeviceModule();

bool NetAvailable();
bool IsWifi();
/// Waits for the name service. Empty when that fails.
std::vector<std::string> GetIp(const std::string& tUrl);
bool IsIP(std::string_view ip);
/// The first octet is the lowest byte. Throws `Error` for what is no address.
int32_t IpAddr2Int(const std::string& ipAddr);

inline void BuglyLog(std::string_view) {}
void BuglyError(std::string_view msg);
void BuglyReportException(std::string_view name, std::string_view message, std::string_view stackTrace);
inline void StartQGameKitLive() {}
inline void EnableMultiTouch(bool) {}

void UnloadUnusedAssets();
/// Also destroys the cached materials of the windows.
void ClearMemory();
bool IsForceTutorialFinished();

}  // namespace Quillory
