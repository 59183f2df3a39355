#pragma once

#include <cstddef>
#include <deque>
#include <map>
#include <string>

#include "engine/base/Delegate.h"
#include "platform/telemetry/FunnelDataType.h"

namespace Quillory {

namespace PbProtocol {
struct ClientInfo;
}
class Stopwatch;
/// The versions of the installed application and of its resources.
struct InstalledVersions {
    std::string AppVersion;
    std::string SourceVersion;
};

using EventProperties = std::map<std::string, std::string>;

struct TelemetryEvent {
    std::string name;
    std::string tag;
    EventProperties properties;
};

/// Posts the numbered events. Where they go is the service's matter: without one the last of them stay in memory and
/// nothing is sent.
class DataPostManager {
public:
    static constexpr size_t kKept = 200;

    static DataPostManager& sharedInstance();

    /// Only when the upload mask has the event's group, or is no number.
    void PostData(FunnelDataType type, const std::string& tag, const EventProperties* properties = nullptr);
    void PostData(const std::string& eventName, const std::string& tag, const EventProperties* properties = nullptr);
    /// With the stopwatch's milliseconds as "CostTime".
    void PostTime(FunnelDataType type, const std::string& tag, const Stopwatch& time);
    /// The shared properties, emptied.
    EventProperties& GetEventPropertiesDic();
    static void AddKeyValueToDictionary(EventProperties* properties, const std::string& key, const std::string& value);

    void OnGameStart();
    void OnGameInitFinish();

    /// The device as the scripts report it to the servers.
    PbProtocol::ClientInfo GetPhoneMessages() const;
    /// What a product analysis adds to each of its events.
    EventProperties SuperProperties() const;
    /// What a log in the cloud adds to each of its records.
    EventProperties CommonFields() const;
    /// Of the player, once the game has started.
    const EventProperties& UserProperties() const { return mUserProperties; }

    /// Whoever sends the events on.
    Delegate<void(const TelemetryEvent&)> service;
    /// The mask of the version data as text.
    Delegate<std::string()> uploadMask;
    Delegate<InstalledVersions()> installedVersion;
    std::string playerID;
    std::string iUid = "0";

    const std::deque<TelemetryEvent>& LastEvents() const { return mLast; }

private:
    bool IsWanted(FunnelDataType type) const;
    std::string AppVersion() const;

    EventProperties _eventProperties;
    EventProperties mUserProperties;
    std::deque<TelemetryEvent> mLast;
};

}  // namespace Quillory
