/*
 * Collects information about the device and sends events to the cloud log and the analytics
 * service. The constructor starts analytics, reads the device fields and then hands them to both
 * services as common data. Events posted by type pass the upload mask first, while events posted
 * by name skip it; both end in `_commonUrl`, which adds the shared properties and sends to the two
 * services in a fixed order. The start event, the user properties and the client information for
 * the servers are built from the same fields, so these must be filled before use.
 */
#include "platform/telemetry/DataPostManager.h"

#include "core/Settings.h"
#include "core/profiling/Stopwatch.h"
#include "core/strings/ParseNumber.h"
#include "engine/application/Application.h"
#include "engine/application/Screen.h"
#include "engine/base/Format.h"
#include "engine/render/GraphicsDeviceInfo.h"
#include "engine/time/Time.h"
#include "platform/Service.h"
#include "platform/device/Country.h"
#include "platform/device/DeviceQueries.h"
#include "platform/device/HostApplication.h"
#include "platform/telemetry/TelemetrySources.h"
#include "platform/telemetry/TencentLogManager.h"
#include "protocol/messages/Common.h"

namespace Quillory {

namespace {

constexpr const char* m_sSource = "Client";

/// Returns whether the upload mask contains the group of this event. Without a valid mask, all events are sent.
bool IsWanted(FunnelDataType type) {
    const auto mask = ParseInteger<int32_t>(Runtime::State<TelemetrySources>().uploadMask.CallOr({}));
    // An empty text and one like "5x" both end here. The mask "0" is valid, however, and blocks
    // every type.
    if (!mask) return true;
    const int32_t group = type / FDT_UploadRange;
    // A shift by 32 or more would be undefined, so the group wraps around. For type 330000 the
    // group is 33, and 33 & 31 is 1, so the mask 2 (binary 10) lets it through. The mask is
    // shifted as an unsigned number, so that a negative one simply has the bit of group 31 set.
    return static_cast<uint32_t>(*mask) >> (group & 31) & 1;
}

/// Returns the preset properties of the analytics service, renamed to the game's own keys. Nullopt if there are none.
std::optional<EventProperties> PresetUserProperties() {
    static constexpr std::pair<const char*, const char*> kKeys[] = {{"DeviceID", "#device_id"},
                                                                    {"DeviceModel", "#device_model"},
                                                                    {"ScreenWidth", "#screen_width"},
                                                                    {"ScreenHeight", "#screen_height"},
                                                                    {"SystemLanguage", "#system_language"},
                                                                    {"ZoneOffset", "#zone_offset"},
                                                                    {"OS", "#os"},
                                                                    {"OSVersion", "#os_version"},
                                                                    {"BundleId", "#bundle_id"},
                                                                    {"Manufacturer", "#manufacturer"}};
    const auto preset = Service<AnalyticsService>().GetPresetProperties();
    if (!preset) return std::nullopt;
    EventProperties user;
    for (const auto& [ours, theirs] : kKeys) {
        // A property that the service doesn't know is left out instead of being sent without a
        // value.
        if (const EventValue* value = preset->Find(theirs)) user[ours] = *value;
    }
    return user;
}

}  // namespace

// The order matters. `GetBaseTAReportData` asks the analytics service for the device ID, so that
// service is started first. `GetCommonTAReportData` and `_setCLSCommonFields` read the fields that
// it fills, and would pass on empty texts if they ran earlier. The cloud log is set up before it
// receives its common fields.
DataPostManager::DataPostManager() {
    TASDKInit();
    GetBaseTAReportData();
    Service<AnalyticsService>().SetSuperProperties(GetCommonTAReportData());
    _tCLSInit();
    _setCLSCommonFields();
}

DataPostManager& DataPostManager::sharedInstance() {
    return Runtime::State<DataPostManager>();
}

void DataPostManager::TASDKInit() {
    AnalyticsService& analytics = Service<AnalyticsService>();
    analytics.Start(Settings::Get("analytics-app-id"), Settings::Get("analytics-url"));
    // The identity is that of the device, not of the player. The player's ID travels in each event
    // as "UserID".
    analytics.Identify(analytics.GetDeviceId());
    analytics.EnableAutoTrack(AnalyticsService::AppStart | AnalyticsService::AppEnd | AnalyticsService::AppInstall);
}

void DataPostManager::GetBaseTAReportData() {
    const Application& application = Application::Current();
    const GraphicsDeviceInfo& graphics = Runtime::State<GraphicsDeviceInfo>();
    // This country comes from the language alone: a device set to French gets "fra", wherever it
    // is. `OnGameInitFinish` uses the locale instead.
    kCountryCode = DeviceQueries::GetCountryCode(application.language);
    kDeviceID = Service<AnalyticsService>().GetDeviceId();
    kDeviceName = application.device.name;
    kDeviceType = DeviceQueries::DeviceType();
    kDeviceModel = application.device.model;
    kProcessorType = DeviceQueries::ProcessorType();
    kGraphicsDeviceName = graphics.name;
    kGraphicsDeviceVendor = graphics.vendor;
    kProcessorCount = application.device.processorCount;
    kDeviceIDFA = GetIDFA();
    kOSName = application.device.operatingSystem;
    iSystemMemorySize = DeviceQueries::SystemMemoryMegabytes();
    kSystemLanguage = Name(application.language);
    kMacAddress = DeviceQueries::GetMacAddress();
}

EventProperties DataPostManager::GetCommonTAReportData() const {
    // The address is queried on each call, while the other values are those read at startup.
    return {{"DeviceName", kDeviceName},
            {"Language", kSystemLanguage},
            {"mac", kMacAddress},
            {"Platform", iPlatform},
            {"IPAddress", DeviceQueries::GetIPAddress()}};
}

void DataPostManager::_tCLSInit() {
    TencentLogManager::Instance().Init({Settings::Get("cloud-log-region"), Settings::Get("cloud-log-secret-id"),
                                        Settings::Get("cloud-log-secret-key"), Settings::Get("cloud-log-topic")});
    TencentLogManager::Instance().SetShowLog(true);
}

void DataPostManager::_setCLSCommonFields() {
    // Some keys differ from those in `GetCommonTAReportData`: the language is "SystemLanguage"
    // here and "Language" there, and the address "IpAddress" here and "IPAddress" there. Anyone
    // who compares the data of both services has to know both spellings.
    const EventProperties fields{{"SystemLanguage", kSystemLanguage},
                                 {"IpAddress", DeviceQueries::GetIPAddress()},
                                 {"OSName", kOSName},
                                 {"DeviceModel", kDeviceModel},
                                 {"DeviceType", kDeviceType}};
    TencentLogManager::Instance().SetCommonFields(&fields);
}

void DataPostManager::PostData(FunnelDataType type, const std::string& tag, EventProperties* properties) {
    // The mask is checked only here, because the other overload no longer knows the type. A type
    // without a name of its own is sent under its number, such as "99".
    if (IsWanted(type)) PostData(Name(type), tag, properties);
}

void DataPostManager::PostData(const std::string& eventName, const std::string& tag, EventProperties* properties) {
    // Without a map, the event uses the shared one, which `GetEventPropertiesDic` empties first.
    // It thus contains nothing from earlier events, but values that a caller has put there and not
    // yet posted are lost.
    _commonUrl(eventName, tag, properties ? *properties : GetEventPropertiesDic());
}

// Adds the properties that all events have in common, and sends the event to both telemetry services.
void DataPostManager::_commonUrl(const std::string& eventName, const std::string& tag, EventProperties& properties) {
    // These assignments replace any value that the caller has stored under the same key. They also
    // change the caller's map, which still contains them afterwards.
    properties["network"] = DeviceQueries::GetNetType();
    properties["realTime"] = Format("{0}", Time::RealtimeSinceStartup());
    properties["Platform"] = iPlatform;
    properties["Source"] = m_sSource;
    // This is "0" until somebody sets `iUid`, which scripts can do.
    properties["UserID"] = iUid;
    properties["Version"] = Runtime::State<TelemetrySources>().AppVersion.CallOr({});
    properties["tagName"] = tag;
    properties["eventId"] = eventName;
    // The cloud log has to come first: `Report` removes properties without a value from the map
    // itself, so the analytics service then receives the cleaned map. In the opposite order, it
    // would also get the empty ones.
    TencentLogManager::Instance().Report(&properties);
    Service<AnalyticsService>().Track(eventName, properties);
    Service<AnalyticsService>().Flush();
}

void DataPostManager::PostTime(FunnelDataType type, const std::string& tag, const Stopwatch& time) {
    // A local map keeps the shared one intact, so a caller can measure a step while it is still
    // filling in another event.
    EventProperties properties{{"CostTime", static_cast<int64_t>(time.ElapsedMilliseconds())}};
    PostData(type, tag, &properties);
}

EventProperties& DataPostManager::GetEventPropertiesDic() {
    // The same map is returned each time, so a reference from an earlier call is emptied too. Fill
    // and post one event before starting the next.
    _eventProperties.clear();
    return _eventProperties;
}

void DataPostManager::AddKeyValueToDictionary(EventProperties* properties, const std::string& key,
                                              const EventValue& value) {
    // Null is ignored, so scripts may pass nil.
    if (properties) (*properties)[key] = value;
}

void DataPostManager::OnGameStart() {
    // The properties mix fields read at startup with the current state of the graphics device and
    // the screen. "CupType_Count" joins two of the fields: a processor type "ARM" with 8
    // processors becomes "ARM_8".
    const GraphicsDeviceInfo& graphics = Runtime::State<GraphicsDeviceInfo>();
    // Every graphics device supports ETC2, ARGB4444, compute shaders and instancing.
    // Two of these names are misleading, but the telemetry services expect them: "SupportsTextureFormat_DefaltHDR" is
    // about the format R16, and "SupportsTextureFormat_ARGBHalf" about ARGB4444.
    EventProperties properties{{"CupType_Count", Format("{0}_{1}", kProcessorType, kProcessorCount)},
                               {"GraphicsDeviceVendor", kGraphicsDeviceVendor},
                               {"GraphicsDeviceName", kGraphicsDeviceName},
                               {"GraphicsDeviceVersion", graphics.version},
                               {"SupportsTextureFormat_ETC2_RGBA8", graphics.hasDevice},
                               {"SupportsTextureFormat_ASTC_4x4", graphics.astcTextures},
                               {"SupportsTextureFormat_DefaltHDR", graphics.normalized16Textures},
                               {"SupportsRenderTextureFormat_DefaltHDR", graphics.halfTargets},
                               {"SupportsRenderTextureFormat_ARGBHalf", graphics.halfTargets},
                               {"SupportsTextureFormat_ARGBHalf", graphics.hasDevice},
                               {"SupportsRenderTextureFormat_RGB111110Float", graphics.floatTargets},
                               {"SupportsRenderTextureFormat_RGHalf", graphics.halfTargets},
                               {"SupportsRenderTextureFormat_RHalf", graphics.halfTargets},
                               {"SupportsRenderTextureFormat_RGFloat", graphics.floatTargets},
                               {"supportedRenderTargetCount", graphics.renderTargetCount},
                               {"supportsComputeShaders", graphics.hasDevice},
                               {"Screen", Format("{0}x{1}", Screen::Width(), Screen::Height())},
                               {"SupportsInstancing", graphics.hasDevice},
                               {"DeviceName", kDeviceName},
                               {"DeviceType", kDeviceType},
                               {"DeviceModel", kDeviceModel},
                               {"ProcessorType", kProcessorType},
                               {"GraphicsDeviceID", kGraphicsDeviceID},
                               {"GraphicsDeviceVendorID", kGraphicsDeviceVendorID},
                               {"GraphicsMemory", kGraphicsDeviceSize},
                               {"ProcessorCount", kProcessorCount},
                               {"OSName", kOSName},
                               {"SystemMemorySize", iSystemMemorySize},
                               {"Language", kSystemLanguage}};
    // Being posted by type, even this first event is dropped if the upload mask lacks its group.
    PostData(FDT_GAME_START, /*tag=*/"Game_start", &properties);
}

void DataPostManager::OnGameInitFinish() {
    // With the locale ko_KR, the country sent here is "KOR", whatever the device's language is. A
    // later `SetUserProperties` replaces it with the one from the language.
    auto user = PresetUserProperties();
    if (user) {
        user->Merge({{"country", GetCurrentCountryCode()},
                     {"deviceUniqueIdentifier", DeviceQueries::DeviceId()},
                     {"SourceVersion", Runtime::State<TelemetrySources>().SourceVersion.CallOr({})}});
    }
    // Without preset properties, the country and the other additions are skipped as well, and an
    // empty set is passed on.
    Service<AnalyticsService>().SetUserProperties(user.value_or(EventProperties()));
}

void DataPostManager::SetUserProperties() {
    auto user = PresetUserProperties();
    // The field was set in the constructor, so a language changed since then has no effect.
    if (user) (*user)["country"] = kCountryCode;
    Service<AnalyticsService>().SetUserProperties(user.value_or(EventProperties()));
}

PbProtocol::ClientInfo DataPostManager::GetPhoneMessages() const {
    AnalyticsService& analytics = Service<AnalyticsService>();
    PbProtocol::ClientInfo info;
    info.deviceId = info.deviceIdfa = analytics.GetDeviceId();
    info.deviceType = info.phoneType = kDeviceType;
    info.deviceMac = kMacAddress;
    info.inCountry = kCountryCode;
    info.deviceName = kDeviceName;
    info.osVersion = analytics.GetOSVersion();
    info.osName = kOSName;
    info.clientVersion = info.app_version_name = Runtime::State<TelemetrySources>().AppVersion.CallOr({});
    info.network = analytics.GetNetworkType();
    info.language = kSystemLanguage;
    info.accountType = Runtime::State<TelemetrySources>().accountType.CallOr(0);
    info.package_name = "Quillory";
    info.store_name = DeviceQueries::GetIPAddress();  // Despite its name, this field contains the address.
    // The platform is stored as text for the events, but the servers get a number: "2" becomes 2,
    // and a text that isn't a number becomes 0.
    info.platform_id = ParseInteger<int32_t>(iPlatform).value_or(0);
    return info;
}

std::string DataPostManager::GetIDFA() {
    try {
        // Asks Google Play services in two steps: the static call returns an object with the
        // advertising information, and `getId` then reads the ID from it. The lookup of the host
        // and its activity is inside the `try` too, so an `Error` at any of these steps leads to
        // the device ID.
        HostApplication& host = Service<HostApplication>();
        const HostValue info = host.CallStatic("com.google.android.gms.ads.identifier.AdvertisingIdClient",
                                               "getAdvertisingIdInfo", {host.CurrentActivity()});
        return HostResult<std::string>(host.Call(HostResult<HostObject>(info), "getId"));
    } catch (const Error&) {
        return DeviceQueries::DeviceId();
    }
}

}  // namespace Quillory
