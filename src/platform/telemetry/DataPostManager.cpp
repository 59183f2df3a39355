#include "platform/telemetry/DataPostManager.h"

#include "core/base/Stopwatch.h"
#include "core/settings/Settings.h"
#include "core/strings/CivilTime.h"
#include "core/strings/ParseNumber.h"
#include "engine/application/Application.h"
#include "engine/application/Screen.h"
#include "engine/base/Format.h"
#include "engine/base/Runtime.h"
#include "engine/time/Clock.h"
#include "engine/time/Time.h"
#include "platform/device/DeviceQueries.h"
#include "protocol/messages/Common.h"

namespace Quillory {

namespace {

constexpr const char* kPlatform = "2";
constexpr const char* kDeviceType = "Desktop";

/// "Linux 6.1.0" in two.
std::pair<std::string, std::string> SystemAndVersion() {
    const std::string& system = Application::Current().device.operatingSystem;
    const size_t blank = system.find(' ');
    return {system.substr(0, blank), blank == system.npos ? "" : system.substr(blank + 1)};
}

}  // namespace

DataPostManager& DataPostManager::sharedInstance() {
    return Runtime::State<DataPostManager>();
}

bool DataPostManager::IsWanted(FunnelDataType type) const {
    const auto mask = ParseInteger<int32_t>(uploadMask ? uploadMask() : "");
    return !mask || static_cast<uint32_t>(*mask) >> (type / FDT_UploadRange & 31) & 1;
}

std::string DataPostManager::AppVersion() const {
    return installedVersion ? installedVersion().AppVersion : "";
}

void DataPostManager::PostData(FunnelDataType type, const std::string& tag, const EventProperties* properties) {
    if (IsWanted(type)) PostData(Name(type), tag, properties);
}

void DataPostManager::PostData(const std::string& eventName, const std::string& tag,
                               const EventProperties* properties) {
    TelemetryEvent event{eventName, tag, properties ? *properties : EventProperties()};
    event.properties["network"] = DeviceQueries::GetNetType();
    event.properties["realTime"] = Format("{0}", Time::RealtimeSinceStartup());
    event.properties["Platform"] = kPlatform;
    event.properties["Source"] = "Client";
    event.properties["UserID"] = iUid;
    event.properties["Version"] = AppVersion();
    event.properties["tagName"] = tag;
    event.properties["eventId"] = eventName;
    std::erase_if(event.properties, [](const auto& entry) { return entry.second.empty(); });
    if (service.Alive()) service(event);
    mLast.push_back(std::move(event));
    if (mLast.size() > kKept) mLast.pop_front();
}

void DataPostManager::PostTime(FunnelDataType type, const std::string& tag, const Stopwatch& time) {
    const EventProperties properties{{"CostTime", std::to_string(static_cast<int64_t>(time.ElapsedMilliseconds()))}};
    PostData(type, tag, &properties);
}

EventProperties& DataPostManager::GetEventPropertiesDic() {
    _eventProperties.clear();
    return _eventProperties;
}

void DataPostManager::AddKeyValueToDictionary(EventProperties* properties, const std::string& key,
                                              const std::string& value) {
    if (properties) (*properties)[key] = value;
}

void DataPostManager::OnGameStart() {
    const Application& application = Application::Current();
    const std::string processor = DeviceQueries::ProcessorType();
    EventProperties& properties = GetEventPropertiesDic();
    properties["CupType_Count"] = Format("{0}_{1}", processor, application.device.processorCount);
    properties["Screen"] = Format("{0}x{1}", Screen::Width(), Screen::Height());
    properties["DeviceName"] = application.device.name;
    properties["DeviceType"] = kDeviceType;
    properties["DeviceModel"] = application.device.model;
    properties["ProcessorType"] = processor;
    properties["ProcessorCount"] = Format("{0}", application.device.processorCount);
    properties["OSName"] = application.device.operatingSystem;
    properties["SystemMemorySize"] = Format("{0}", DeviceQueries::SystemMemoryMegabytes());
    properties["Language"] = Name(application.language);
    PostData(FDT_GAME_START, "Game_start", &properties);
}

void DataPostManager::OnGameInitFinish() {
    const Application& application = Application::Current();
    const std::string id = DeviceQueries::DeviceId();
    const auto [system, version] = SystemAndVersion();
    const int64_t now = Clock::Current().Wall() / 1000;
    mUserProperties = {{"DeviceID", id},
                       {"DeviceModel", application.device.model},
                       {"ScreenWidth", Format("{0}", Screen::Width())},
                       {"ScreenHeight", Format("{0}", Screen::Height())},
                       {"SystemLanguage", Name(application.language)},
                       {"ZoneOffset", Format("{0}", static_cast<double>(CivilTime::OffsetOfLocal(now)) / 3600)},
                       {"OS", system},
                       {"OSVersion", version},
                       {"BundleId", Settings::Get("application-id")},
                       {"Manufacturer", DeviceQueries::Manufacturer()},
                       {"country", DeviceQueries::GetCountryCode(application.language)},
                       {"deviceUniqueIdentifier", id},
                       {"SourceVersion", installedVersion ? installedVersion().SourceVersion : ""}};
}

PbProtocol::ClientInfo DataPostManager::GetPhoneMessages() const {
    const Application& application = Application::Current();
    PbProtocol::ClientInfo info;
    info.deviceId = info.deviceIdfa = DeviceQueries::DeviceId();
    info.deviceType = info.phoneType = kDeviceType;
    info.deviceMac = DeviceQueries::GetMacAddress();
    info.inCountry = DeviceQueries::GetCountryCode(application.language);
    info.deviceName = application.device.name;
    info.osVersion = SystemAndVersion().second;
    info.osName = application.device.operatingSystem;
    info.clientVersion = info.app_version_name = AppVersion();
    info.network = DeviceQueries::GetNetType();
    info.language = Name(application.language);
    info.package_name = "Quillory";
    info.store_name = DeviceQueries::GetIPAddress();
    info.platform_id = 2;
    return info;
}

EventProperties DataPostManager::SuperProperties() const {
    const Application& application = Application::Current();
    return {{"DeviceName", application.device.name},
            {"Language", Name(application.language)},
            {"mac", DeviceQueries::GetMacAddress()},
            {"Platform", kPlatform},
            {"IPAddress", DeviceQueries::GetIPAddress()}};
}

EventProperties DataPostManager::CommonFields() const {
    const Application& application = Application::Current();
    return {{"SystemLanguage", Name(application.language)},
            {"IpAddress", DeviceQueries::GetIPAddress()},
            {"OSName", application.device.operatingSystem},
            {"DeviceModel", application.device.model},
            {"DeviceType", kDeviceType}};
}

}  // namespace Quillory
