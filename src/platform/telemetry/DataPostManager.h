#pragma once

#include "platform/telemetry/EventProperties.h"
#include "platform/telemetry/FunnelDataType.h"

namespace Quillory {

namespace PbProtocol {
struct ClientInfo;
}

class Stopwatch;

/// Posts the numbered events to the cloud log and the product analysis, both of which its first use starts.
class DataPostManager final : public Tracked {
public:
    DataPostManager();
    static DataPostManager& sharedInstance();

    /// Posts an event, but only when the upload mask has its group, or is no number. The common keys are added to the
    /// properties, and the empty ones taken out.
    void PostData(FunnelDataType type, const std::string& tag, EventProperties* properties = nullptr);
    /// Posts an event in the same way, whatever the mask says.
    void PostData(const std::string& eventName, const std::string& tag, EventProperties* properties = nullptr);
    /// Posts an event with the stopwatch's milliseconds as "CostTime".
    void PostTime(FunnelDataType type, const std::string& tag, const Stopwatch& time);
    /// The shared properties of an event, emptied.
    EventProperties& GetEventPropertiesDic();
    static void AddKeyValueToDictionary(EventProperties* properties, const std::string& key, const EventValue& value);

    void OnGameStart();
    /// This and `SetUserProperties` set the user properties; the latter takes the country from the language.
    void OnGameInitFinish();
    void SetUserProperties();

    /// The device as the scripts report it to the servers.
    PbProtocol::ClientInfo GetPhoneMessages() const;
    /// The advertising id of the device, else the device's own id.
    static std::string GetIDFA();

    std::string playerID;
    std::string iUid = "0";

    // The device, as it was at the start.
    std::string kCountryCode, kDeviceID, kDeviceName, kDeviceType, kDeviceModel, kProcessorType;
    std::string kGraphicsDeviceName, kGraphicsDeviceVendor;
    /// Stay as they are: OpenGL ES tells neither the ids nor the memory of the graphics device.
    std::string kGraphicsDeviceID = "0", kGraphicsDeviceVendorID = "0";
    int32_t kGraphicsDeviceSize = 0;
    int32_t kProcessorCount = 0;
    /// The memory of the device, in megabytes.
    int32_t iSystemMemorySize = 0;
    std::string kDeviceIDFA, kOSName, kSystemLanguage, kMacAddress, iPlatform;

private:
    void TASDKInit();
    void GetBaseTAReportData();
    EventProperties GetCommonTAReportData() const;
    void _tCLSInit();
    void _setCLSCommonFields();
    void _commonUrl(const std::string& eventName, const std::string& tag, EventProperties& properties);

    EventProperties _eventProperties;
};

}  // namespace Quillory
