/*
 * Reports launches, logins and named events to the attribution service, and sends purchases to the
 * lobby instead. `Init` starts the service, links it to the analytics IDs and reports the launch.
 * For other events, a caller takes the shared map from `GetEventDataDic`, fills it and passes it
 * to `AFReportData`, which sends a copy and then clears the shared map. The map must therefore be
 * filled again for each event. The service's answers arrive in the four listener callbacks, which
 * only log them.
 */
#include "platform/telemetry/AFSdkManager.h"

#include "core/Settings.h"
#include "core/managers/Manager.h"
#include "engine/base/Debug.h"
#include "net/Requests.h"
#include "platform/Service.h"
#include "platform/telemetry/TelemetrySources.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/Lobby.h"

namespace Quillory {

namespace {

// The maps are separate so that reporting an event, which clears the first, leaves the launch
// values in the second alone.
struct AttributionValues {
    EventProperties cacheEventData;
    EventProperties launchCacheEventData;
};

AttributionService& Attribution() {
    return Service<AttributionService>();
}

/// Formats values as the lobby service expects them: {\"name\" : \"value\",...}, including the backslashes.
std::string FormatForLobby(const EventProperties& values) {
    std::string text;
    for (const auto& [name, value] : values) {
        // `text` is empty only before the first entry, so a comma goes between entries but not in
        // front.
        text += text.empty() ? "" : ",";
        text += Format(R"(\"{0}\" : \"{1}\")", name, ToText(value));
    }
    return "{" + text + "}";
}

void ReportPurchase(const std::string& eventName, const EventProperties& values) {
    // The currency is sent twice: in its own field and, because `values` isn't changed, within
    // `eventValue`.
    Send(PbProtocol::C2LobbyAppsflyerLogReportReq{.appsflyerId = Attribution().GetAttributionId(),
                                                  .eventName = eventName,
                                                  .eventValue = FormatForLobby(values),
                                                  .eventCurrency = values.Text("af_currency")});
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
    // Link the data of the attribution service with those of the analytics service.
    SetTAData();
    // The player hasn't logged in yet, so this only reports the launch.
    AFReportLoginEvent(/*onLogin=*/false);
    return true;
}

void AFSdkManager::SetTAData() {
    AnalyticsService& analytics = Service<AnalyticsService>();
    Attribution().SetAdditionalData(
        {{"ta_distinct_id", analytics.GetDistinctId(Settings::Get("attribution-analytics-id"))},
         {"ta_account_id", analytics.GetDeviceId()}});
}

void AFSdkManager::AFReportLoginEvent(bool onLogin) {
    // This is the shared map, so values that a caller has put there but not yet reported are lost.
    EventProperties& values = GetEventDataDic();
    values["af_customer_user_id"] = Attribution().GetAttributionId();
    if (onLogin) values["af_user_id"] = std::to_string(Runtime::State<TelemetrySources>().playerId.CallOr(0));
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
    // `values` may point to the shared map that is cleared below, so the event gets its own copy.
    // Null stands for an event without values.
    const EventProperties sent = values ? *values : EventProperties();
    eventName == "af_purchase" ? ReportPurchase(eventName, sent) : Attribution().SendEvent(eventName, sent);
    // A map that the caller owns keeps its contents; only the shared one is emptied.
    Runtime::State<AttributionValues>().cacheEventData.clear();
}

const EventProperties& AFSdkManager::AFReportLaunchEvent() {
    // Each call overwrites the same map, so references from earlier calls see the new values.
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
