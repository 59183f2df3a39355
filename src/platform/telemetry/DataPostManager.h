#pragma once

#include <deque>

#include "engine/base/Delegate.h"
#include "platform/telemetry/FunnelDataType.h"

namespace Quillory {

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
    /// The shared properties, emptied.
    EventProperties& GetEventPropertiesDic();
    static void AddKeyValueToDictionary(EventProperties* properties, const std::string& key, const std::string& value);

    void OnGameStart();
    void OnGameInitFinish();

    /// Whoever sends the events on.
    Delegate<void(const TelemetryEvent&)> service;
    /// The mask of the version data as text.
    Delegate<std::string()> uploadMask;
    std::string playerID;
    std::string iUid = "0";

    const std::deque<TelemetryEvent>& LastEvents() const { return mLast; }
    const EventProperties& UserProperties() const { return mUserProperties; }

private:
    bool IsWanted(FunnelDataType type) const;

    EventProperties _eventProperties;
    EventProperties mUserProperties;
    std::deque<TelemetryEvent> mLast;
};

}  // namespace Quillory
