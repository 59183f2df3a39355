#pragma once

#include <deque>
#include <optional>

#include "platform/telemetry/EventProperties.h"

namespace Quillory {

/// Base class of the default services, which keep the last events in memory instead of sending them.
class EventHistory {
public:
    static constexpr size_t kMaxEvents = 200;

    virtual ~EventHistory() = default;
    const std::deque<TelemetryEvent>& LastEvents() const { return mLast; }

protected:
    void AddEvent(const std::string& name, EventProperties common, const EventProperties& own);

private:
    std::deque<TelemetryEvent> mLast;
};

/// Product analytics. Use `Service<AnalyticsService>()` to get the current implementation.
class AnalyticsService : public EventHistory {
public:
    enum AutoEvent { AppStart = 1, AppEnd = 2, AppInstall = 32 };

    /// Starts the service. Implementations should use the local time zone, and leave debug mode off.
    virtual void Start(const std::string& /*appId*/, const std::string& /*receiver*/) {}
    virtual void Identify(const std::string& distinctId) { mDistinctId = distinctId; }
    virtual std::string GetDistinctId(const std::string& /*appId*/) { return mDistinctId; }
    virtual void Login(const std::string& account, const std::string& /*appId*/) { mAccount = account; }
    virtual void EnableAutoTrack(int /*events*/) {}

    virtual std::string GetDeviceId();
    virtual std::string GetOSVersion();
    virtual std::string GetNetworkType();
    /// Returns information about the device under the service's own keys, such as "#device_id".
    virtual std::optional<EventProperties> GetPresetProperties();

    /// Sets the properties that are added to every event.
    virtual void SetSuperProperties(const EventProperties& properties) { mSuper = properties; }
    virtual void SetUserProperties(const EventProperties& properties) { mUser = properties; }
    virtual void Track(const std::string& name, const EventProperties& properties) {
        AddEvent(name, mSuper, properties);
    }
    virtual void Flush() {}

    const EventProperties& UserProperties() const { return mUser; }
    const std::string& Account() const { return mAccount; }

private:
    std::string mDistinctId;
    std::string mAccount;
    EventProperties mSuper;
    EventProperties mUser;
};

/// The cloud log. Use `Service<CloudLogService>()` to get the current implementation. Unlike analytics events, its
/// records have no name.
class CloudLogService : public EventHistory {
public:
    struct Access {
        std::string region, secretId, secretKey, topicId;
    };

    /// Starts the log. Only the first call has an effect.
    virtual void Init(const Access&) {}
    virtual void SetShowLog(bool) {}
    virtual void SetCommonFields(const EventProperties& fields) { mCommon = fields; }
    /// Sets one of the common fields. Does nothing before `SetCommonFields` has been called.
    virtual void SetCommonField(const std::string& key, const EventValue& value);
    virtual void Put(const EventProperties& record) { AddEvent("", mCommon.value_or(EventProperties()), record); }

private:
    std::optional<EventProperties> mCommon;
};

/// Receives information about how the player found the game.
class IConversionListener {
public:
    virtual void onConversionDataSuccess(const std::string& data) = 0;
    virtual void onConversionDataFail(const std::string& error) = 0;
    virtual void onAppOpenAttribution(const std::string& data) = 0;
    virtual void onAppOpenAttributionFailure(const std::string& error) = 0;

protected:
    ~IConversionListener() = default;
};

/// Finds out which advertisement brought a player to the game, and reports that player's events. Use
/// `Service<AttributionService>()` to get the current implementation.
class AttributionService : public EventHistory {
public:
    virtual void SetDebug(bool) {}
    /// Initializes the service. The listener may be null; otherwise, it must stay alive for the whole run.
    virtual void Init(const std::string& /*devKey*/, const std::string& /*appId*/, IConversionListener*) {}
    virtual void Start() {}
    /// Returns the service's ID for this installation.
    virtual std::string GetAttributionId();
    virtual void SetCustomerUserId(const std::string&) {}
    virtual void SetAdditionalData(const EventProperties&) {}
    virtual void SendEvent(const std::string& name, const EventProperties& values) { AddEvent(name, {}, values); }
    virtual void Log(const std::string& /*method*/, const std::string& /*text*/) {}
};

}  // namespace Quillory
