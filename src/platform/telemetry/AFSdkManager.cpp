#include "platform/telemetry/AFSdkManager.h"

#include "core/managers/Manager.h"
#include "core/settings/Settings.h"
#include "engine/base/Debug.h"
#include "platform/Service.h"
#include "platform/telemetry/TelemetrySources.h"

namespace Quillory {

namespace {

struct AttributionValues {
    EventProperties cacheEventData;
    EventProperties launchCacheEventData;
};

AttributionService& Attribution() {
    return Service<AttributionService>();
}

}  // namespace

AFSdkManager* AFSdkManager::Instance() {
    auto* manager = Manager::Get<AFSdkManager>();
    if (!manager) Debug::LogError("AFSdkManager  instance == null ");
    return manager;
}

bool AFSdkManager::Init() {
    AttributionService& service = Attribution();
    service.SetDebug(false);
    service.Init(Settings::Get("attribution-key"), Settings::Get("attribution-store-id"), this);
    service.Start();
    service.SetCustomerUserId(service.GetAttributionId());
    SetTAData();
    AFReportLoginEvent(false);
    return true;
}

void AFSdkManager::SetTAData() {
    AnalyticsService& analytics = Service<AnalyticsService>();
    Attribution().SetAdditionalData(
        {{"ta_distinct_id", analytics.GetDistinctId(Settings::Get("attribution-analytics-id"))},
         {"ta_account_id", analytics.GetDeviceId()}});
}

void AFSdkManager::AFReportLoginEvent(bool onLogin) {
    EventProperties& values = GetEventDataDic();
    values["af_customer_user_id"] = Attribution().GetAttributionId();
    if (onLogin) values["af_user_id"] = std::to_string(Runtime::State<TelemetrySources>().playerId());
    AFReportData(onLogin ? "af_login" : "af_launch", &values);
}

EventProperties& AFSdkManager::GetEventDataDic() {
    EventProperties& values = Runtime::State<AttributionValues>().cacheEventData;
    values.clear();
    return values;
}

void AFSdkManager::AddKeyValueToDictionary(EventProperties* values, const std::string& key, const std::string& value) {
    if (values) (*values)[key] = value;
}

void AFSdkManager::AFReportData(const std::string& eventName, const EventProperties* values) {
    Attribution().SendEvent(eventName, values ? *values : EventProperties());
    Runtime::State<AttributionValues>().cacheEventData.clear();
}

const EventProperties& AFSdkManager::AFReportLaunchEvent() {
    return Runtime::State<AttributionValues>().launchCacheEventData = {
               {"af_customer_user_id", Attribution().GetAttributionId()}};
}

void AFSdkManager::onConversionDataSuccess(const std::string& data) {
    Attribution().Log("didReceiveConversionData", data);
}

void AFSdkManager::onConversionDataFail(const std::string& error) {
    Attribution().Log("didReceiveConversionDataWithError", error);
}

void AFSdkManager::onAppOpenAttribution(const std::string& data) {
    Attribution().Log("onAppOpenAttribution", data);
}

void AFSdkManager::onAppOpenAttributionFailure(const std::string& error) {
    Attribution().Log("onAppOpenAttributionFailure", error);
}

}  // namespace Quillory
