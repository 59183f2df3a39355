#include "platform/telemetry/DataPostManager.h"

#include <charconv>

#include "engine/application/Application.h"
#include "engine/application/Screen.h"
#include "engine/base/Format.h"
#include "engine/base/Runtime.h"
#include "engine/time/Time.h"

namespace Quillory {

DataPostManager& DataPostManager::sharedInstance() {
    return Runtime::State<DataPostManager>();
}

bool DataPostManager::IsWanted(FunnelDataType type) const {
    const std::string text = uploadMask ? uploadMask() : "";
    int32_t mask = 0;
    const auto [end, failure] = std::from_chars(text.data(), text.data() + text.size(), mask);
    if (text.empty() || failure != std::errc() || end != text.data() + text.size()) return true;
    return static_cast<uint32_t>(mask) >> (type / FDT_UploadRange & 31) & 1;
}

void DataPostManager::PostData(FunnelDataType type, const std::string& tag, const EventProperties* properties) {
    if (IsWanted(type)) PostData(Name(type), tag, properties);
}

void DataPostManager::PostData(const std::string& eventName, const std::string& tag, const EventProperties* properties) {
    TelemetryEvent event{eventName, tag, properties ? *properties : EventProperties()};
    event.properties["realTime"] = Format("{0}", Time::RealtimeSinceStartup());
    event.properties["Platform"] = "2";
    event.properties["Source"] = "Client";
    event.properties["UserID"] = iUid;
    event.properties["tagName"] = tag;
    event.properties["eventId"] = eventName;
    std::erase_if(event.properties, [](const auto& entry) { return entry.second.empty(); });
    if (service.Alive()) service(event);
    mLast.push_back(std::move(event));
    if (mLast.size() > kKept) mLast.pop_front();
}

EventProperties& DataPostManager::GetEventPropertiesDic() {
    _eventProperties.clear();
    return _eventProperties;
}

void DataPostManager::AddKeyValueToDictionary(EventProperties* properties, const std::string& key, const std::string& value) {
    if (properties) (*properties)[key] = value;
}

void DataPostManager::OnGameStart() {
    const Application& application = Application::Current();
    EventProperties& properties = GetEventPropertiesDic();
    properties["Screen"] = Format("{0}x{1}", Screen::Width(), Screen::Height());
    properties["DeviceName"] = application.device.name;
    properties["DeviceModel"] = application.device.model;
    properties["ProcessorCount"] = Format("{0}", application.device.processorCount);
    properties["OSName"] = application.device.operatingSystem;
    properties["Language"] = Name(application.language);
    PostData(FDT_GAME_START, "Game_start", &properties);
}

void DataPostManager::OnGameInitFinish() {
    const Application& application = Application::Current();
    mUserProperties = {{"DeviceModel", application.device.model},
                       {"ScreenWidth", Format("{0}", Screen::Width())},
                       {"ScreenHeight", Format("{0}", Screen::Height())},
                       {"SystemLanguage", Name(application.language)},
                       {"OS", application.device.operatingSystem}};
}

}  // namespace Quillory
