#include "script/DeviceFunctions.h"

#include <arpa/inet.h>
#include <netdb.h>

#include "assets/Assets.h"
#include "assets/update/VersionUpdateUtil.h"
#include "battle/UtilState.h"
#include "core/Settings.h"
#include "core/lua/LuaManager.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/managers/Manager.h"
#include "core/strings/ParseNumber.h"
#include "core/util/LogFunctions.h"
#include "engine/application/Application.h"
#include "engine/application/Screen.h"
#include "engine/content/Scenes.h"
#include "engine/files/Folders.h"
#include "engine/ui/pointer/PointerInput.h"
#include "platform/Service.h"
#include "platform/channel/ChannelSDKClient.h"
#include "platform/device/Country.h"
#include "platform/device/DeviceQueries.h"
#include "platform/store/AppOpener.h"
#include "platform/telemetry/DataPostManager.h"
#include "platform/telemetry/TencentLogManager.h"
#include "protocol/codec/MessageType.h"
#include "protocol/messages/Common.h"
#include "protocol/messages/Enums.h"
#include "render/audio/AudioManager.h"
#include "ui/framework/helpers/ImageHelpers.h"

namespace Quillory {

namespace {

/// Names of the platforms, indexed by `Platform`.
constexpr const char* kPlatformNames[] = {"Linux", "Windows", "Mac", "Android", "IPhone", "TvOS", "WebGL"};

constexpr std::pair<std::string_view, const char*> kPhoneNames[] = {
    {"iPhone3", "iPhone4"},         {"iPhone4,1", "iPhone4s"},      {"iPhone5,1", "iPhone5"},
    {"iPhone5,2", "iPhone5"},       {"iPhone5,3", "iPhone5c"},      {"iPhone5,4", "iPhone5c"},
    {"iPhone6", "iPhone5s"},        {"iPhone7,1", "iPhone6 Plus"},  {"iPhone7,2", "iPhone6"},
    {"iPhone8,1", "iPhone6s"},      {"iPhone8,2", "iPhone6s Plus"}, {"iPhone8,4", "iPhone SE"},
    {"iPhone9,1", "iPhone7"},       {"iPhone9,3", "iPhone7"},       {"iPhone9,2", "iPhone7 Plus"},
    {"iPhone9,4", "iPhone7 Plus"},  {"iPhone10,1", "iPhone8"},      {"iPhone10,4", "iPhone8"},
    {"iPhone10,2", "iPhone8 Plus"}, {"iPhone10,5", "iPhone8 Plus"}, {"iPhone10,3", "iPhoneX"},
    {"iPhone10,6", "iPhoneX"}};

bool AlwaysFalse() {
    return false;
}
bool AlwaysTrue() {
    return true;
}

std::string GetPackageName() {
    return Settings::Get("application-id");
}

void PostData(int32_t eventId, const std::string& userName, const std::string& playerId) {
    const auto* member = SchemaOf(PbProtocol::ETavrenLogType()).Find(eventId);
    const std::string number = std::to_string(eventId);
    EventProperties properties{{"userName", userName}, {"playerId", playerId}};
    DataPostManager::sharedInstance().PostData(member ? std::string(member->name) : number, number, &properties);
}

void PostProgressStepData(int32_t /*eventId*/, int32_t /*progressId*/, const std::string& progressName) {
    DataPostManager::sharedInstance().PostData(FDT_ProgressStep_LoginLobby, progressName);
}

void ThinkingAnalyticsLogin(const std::string& accountId) {
    DataPostManager::sharedInstance();  // The first use starts telemetry.
    Service<AnalyticsService>().Login(accountId, "");
    TencentLogManager::Instance().AddCommonField("accountId", accountId);
}

void OpenUrl(const std::string& url) {
    AppOpener::Open(url);
}

void UnLoadAndTryToGC() {
    UnloadUnusedAssets();
    Scenes::ReleaseFreeMemory();
}

bool CheckSDKLoginIfInChina() {
    return SDKClientManager::GetClient<ChannelSDKClient>().CheckSDKLoginIfInChina();
}

void AudioManagerInit() {
    need(AudioManager::sharedInstance(), "audio manager").SceneLoadad();
}

void AudioManagerClear() {
    need(AudioManager::sharedInstance(), "audio manager").ClearAll();
}

}  // namespace

bool isApplePlatform() {
    const auto platform = Application::Current().platform;
    return platform == Platform::IPhone || platform == Platform::Mac;
}

PbProtocol::ClientInfo GetClientInfo() {
    const Application& application = Application::Current();
    const std::string mac = DeviceQueries::GetMacAddress();
    PbProtocol::ClientInfo info;
    info.deviceType = DeviceQueries::DeviceType();
    info.deviceIdfa = info.deviceId = DeviceQueries::DeviceId();
    info.deviceMac = mac.empty() ? "0" : mac;
    info.phoneType = GetDeviceModule();
    info.deviceName = application.device.name;
    info.osName = kPlatformNames[static_cast<size_t>(application.platform)];
    info.osVersion = application.device.operatingSystem;
    info.clientVersion = VersionUpdateUtil::InstalledVersion().AppVersion;
    info.network = DeviceQueries::GetNetType();
    info.resolution = Format("{0}x{1}", Screen::DisplaySize().width, Screen::DisplaySize().height);
    info.store_name = GetPackageName();
    info.inCountry = GetCurrentCountryCode();
    return info;
}

std::string GetDeviceModule() {
    const std::string& model = Application::Current().device.model;
    for (const auto& [part, name] : kPhoneNames) {
        if (model.find(part) != model.npos) return name;
    }
    return model.empty() ? "0" : model;
}

bool NetAvailable() {
    return !DeviceQueries::GetNetType().empty();
}

bool IsWifi() {
    return DeviceQueries::GetNetType() == "wifi";
}

std::vector<std::string> GetIp(const std::string& tUrl) {
    const addrinfo hints{.ai_socktype = SOCK_STREAM};
    addrinfo* found = nullptr;
    if (getaddrinfo(tUrl.c_str(), nullptr, &hints, &found) != 0) return {};
    std::vector<std::string> addresses;
    for (const addrinfo* entry = found; entry; entry = entry->ai_next) {
        char text[NI_MAXHOST];
        if (getnameinfo(entry->ai_addr, entry->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST) == 0) {
            addresses.emplace_back(text);
        }
    }
    freeaddrinfo(found);
    return addresses;
}

bool IsIP(std::string_view ip) {
    const std::vector<std::string_view> parts = SplitFields(ip, '.');
    if (parts.size() != 4 && parts.size() != 6) return false;
    return std::all_of(parts.begin(), parts.begin() + 4, [](std::string_view part) {
        return part.size() <= 3 && part.find_first_not_of("0123456789") == part.npos && ParseInteger<uint8_t>(part);
    });
}

int32_t IpAddr2Int(const std::string& ipAddr) {
    uint8_t octets[4];
    if (inet_pton(AF_INET, ipAddr.c_str(), octets) != 1) throw Error("invalid IPv4 address: " + ipAddr);
    return octets[0] | octets[1] << 8 | octets[2] << 16 | octets[3] << 24;
}

void BuglyError(std::string_view msg) {
    Debug::LogError(msg);
}

void BuglyReportException(std::string_view name, std::string_view message, std::string_view stackTrace) {
    Debug::LogError("{0}, {1}, {2}", name, message, stackTrace);
}

void UnloadUnusedAssets() {
    Assets::Update();  // Unloads assets that are no longer in use.
}

void ClearMemory() {
    CleanUnUsedUIMat(true);
    Scenes::ReleaseFreeMemory();
}

bool IsForceTutorialFinished() {
    auto* scripts = Manager::Get<LuaManager>();
    return scripts && scripts->InvokeLuaFunction<bool>("TutorialDataCenter.IsForceTutFinished");
}

// Scripts call these functions as `Util.IsEditor`, `Util.GetSafeArea` and so on.
SCRIPT_TABLE(Util) {
    // Scripts ask whether this is a special build, such as a test version. There are no special builds of this game.
    for (const char* flag : {"IsDevelopVersion", "IsExternalDefine", "IsWeekVersion", "IsCheckVersion", "IsTestVersion",
                             "IsUWATESTVersion", "IsK8sVersion", "IsServiceList"}) {
        exports.Function<&AlwaysFalse>(flag);
    }
    // Features that every build has.
    exports.Function<&AlwaysTrue>("IsSDKLogin");
    exports.Function<&AlwaysTrue>("IsAudioOpen");
    exports.Function<&IsAutoLoginDefine>();
    exports.Function<&IsEditor>();
    exports.Function<&IsOnlyScene>();

    exports.Function<&GetClientInfo>();
    exports.Function<&GetPackageName>();
    exports.Function<[] { return std::string(); }>("GetChannel");
    exports.Function<&CheckSDKLoginIfInChina>();
    exports.Function<[] { return Vector2(Screen::SafeArea().width, Screen::SafeArea().height); }>("GetSafeArea");
    exports.Function<&Screen::Width>("GetScreenWidth");
    exports.Function<&Screen::Height>("GetSreenHeight");
    exports.Function<&PointerInput::IsPointerOverUI>("CheckIsTouchUI");
    exports.Function<&Folders::PersistentData>("GetTempFriendFilePath");

    exports.Function<&PostData>();
    exports.Function<&PostProgressStepData>();
    exports.Function<&ThinkingAnalyticsLogin>();
    exports.Function<&BuglyLog>();
    exports.Function<&OpenUrl>();
    exports.Function<&UnLoadAndTryToGC>();
    exports.Function<&AudioManagerInit>();
    exports.Function<&AudioManagerClear>();
    for (const char* name : {"luaMgr", "_luaMgr"}) exports.Property<[] { return Manager::Get<LuaManager>(); }>(name);
}

}  // namespace Quillory
