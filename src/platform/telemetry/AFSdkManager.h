#pragma once

#include "core/managers/IManager.h"
#include "engine/scene/Component.h"
#include "platform/telemetry/TelemetryServices.h"

namespace Quillory {

/// Starts the attribution service, and tells it of the launch, the login and whatever the scripts name.
class AFSdkManager final : public Component, public IManager, public IConversionListener {
public:
    /// The one manager; none, and an error line, when it is not registered.
    static AFSdkManager* Instance();

    bool Init() override;
    void Terminate() override {}
    /// Ties the attribution to the ids of the product analysis.
    void SetTAData();

    /// Reports "af_login", or else "af_launch".
    static void AFReportLoginEvent(bool onLogin);
    /// The shared values of an event, emptied.
    static EventProperties& GetEventDataDic();
    static void AddKeyValueToDictionary(EventProperties* values, const std::string& key, const std::string& value);
    /// Reports to the attribution service, but "af_purchase" to the lobby service. Empties the shared values.
    static void AFReportData(const std::string& eventName, const EventProperties* values);
    /// Only prepares the values of the launch, and returns them.
    static const EventProperties& AFReportLaunchEvent();

    void onConversionDataSuccess(const std::string& data) override;
    void onConversionDataFail(const std::string& error) override;
    void onAppOpenAttribution(const std::string& data) override;
    void onAppOpenAttributionFailure(const std::string& error) override;
};

}  // namespace Quillory
