#pragma once

#include "platform/telemetry/EventProperties.h"
#include "platform/telemetry/FunnelDataType.h"

namespace Quillory {

namespace PbProtocol {
struct ClientInfo;
}

class Stopwatch;

/// Sends events to the cloud log and the analytics service. Starts both services on first use.
class DataPostManager final : public Tracked {
public:
    DataPostManager();
    static DataPostManager& sharedInstance();

    /// Sends an event, unless the version file disables events of this type: its value `TAUpload` is a bit mask, in
    /// which each bit stands for 10,000 types. If `TAUpload` isn't a number, all events are sent. Adds the common
    /// properties to `properties`, and removes properties without a value.
    void PostData(FunnelDataType type, const std::string& tag, EventProperties* properties = nullptr);
    /// Sends an event, even if the version file disables telemetry events. Adds the common properties to `properties`,
    /// and removes properties without a value.
    void PostData(const std::string& eventName, const std::string& tag, EventProperties* properties = nullptr);
    /// Sends an event with the stopwatch's time in milliseconds as "CostTime".
    void PostTime(FunnelDataType type, const std::string& tag, const Stopwatch& time);
    /// Clears and returns the properties map, which all callers share.
    EventProperties& GetEventPropertiesDic();
    static void AddKeyValueToDictionary(EventProperties* properties, const std::string& key, const EventValue& value);

    void OnGameStart();
    /// Sends the user properties, with the country of the device's locale.
    void OnGameInitFinish();
    /// Sends the user properties, with a country derived from the device's language.
    void SetUserProperties();

    /// Returns information about the device. Scripts send this information to the servers.
    PbProtocol::ClientInfo GetPhoneMessages() const;
    /// Returns the device's advertising ID or, if it has none, its device ID.
    static std::string GetIDFA();

    std::string playerID;
    std::string iUid = "0";

    // Information about the device, read at startup.
    std::string kCountryCode, kDeviceID, kDeviceName, kDeviceType, kDeviceModel, kProcessorType;
    std::string kGraphicsDeviceName, kGraphicsDeviceVendor;
    /// Placeholders: OpenGL ES reports neither the IDs nor the memory of the graphics device.
    std::string kGraphicsDeviceID = "0", kGraphicsDeviceVendorID = "0";
    int32_t kGraphicsDeviceSize = 0;
    int32_t kProcessorCount = 0;
    /// System memory in megabytes.
    int32_t iSystemMemorySize = 0;
    std::string kDeviceIDFA, kOSName, kSystemLanguage, kMacAddress;
    /// The platform's number, for telemetry and the servers.
    std::string iPlatform = "2";

private:
    void TASDKInit();
    /// Fills the fields with information about the device.
    void GetBaseTAReportData();
    EventProperties GetCommonTAReportData() const;
    void _tCLSInit();
    void _setCLSCommonFields();
    void _commonUrl(const std::string& eventName, const std::string& tag, EventProperties& properties);

    EventProperties _eventProperties;
};

}  // namespace Quillory
