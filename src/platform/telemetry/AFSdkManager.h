#pragma once

#include "core/managers/IManager.h"
#include "engine/scene/Component.h"
#include "platform/telemetry/TelemetryServices.h"

namespace Quillory {

/// Starts the attribution service, and reports launches, logins, and events from scripts to it.
class AFSdkManager final : public Component, public IManager, public IConversionListener {
public:
    /// Returns the manager. Logs an error and returns null if it isn't registered.
    static AFSdkManager* Instance();

    bool Init() override;
    void Terminate() override {}
    /// Sends the analytics service's IDs to the attribution service, so that their data can be linked.
    void SetTAData();

    /// Reports "af_login" if `onLogin` is set, otherwise "af_launch".
    static void AFReportLoginEvent(bool onLogin);
    /// Clears and returns the map for event values, which all callers share.
    static EventProperties& GetEventDataDic();
    static void AddKeyValueToDictionary(EventProperties* values, const std::string& key, const std::string& value);
    /// Reports an event to the attribution service or, if it is "af_purchase", to the lobby service. Then clears the
    /// shared map that `GetEventDataDic` returns.
    static void AFReportData(const std::string& eventName, const EventProperties* values);
    /// Returns the values of a launch event. Despite its name, this function doesn't report anything.
    static const EventProperties& AFReportLaunchEvent();

    void onConversionDataSuccess(const std::string& data) override;
    void onConversionDataFail(const std::string& error) override;
    void onAppOpenAttribution(const std::string& data) override;
    void onAppOpenAttributionFailure(const std::string& error) override;
};

}  // namespace Quillory
