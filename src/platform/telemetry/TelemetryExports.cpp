/*
 * Binds the telemetry managers, the event numbers and the client information message to script
 * names. Small adapter functions stand between scripts and managers where the types differ: they
 * turn script values into `EventValue` and plain numbers into `FunnelDataType`. Property maps
 * cross this border as pointers, so a script and the managers work on the same map.
 */
#include "core/lua/binding/ScriptExport.h"
#include "core/lua/binding/ScriptValue.h"
#include "platform/telemetry/AFSdkManager.h"
#include "platform/telemetry/DataPostManager.h"
#include "protocol/messages/Common.h"

// Exports telemetry to scripts.

namespace Quillory {

namespace {

using PbProtocol::ClientInfo;

// The order of the checks matters: whatever is neither nil, a bool nor a number is converted to a
// string. Numbers arrive as doubles and become integers if nothing is lost: 3.0 is stored as the
// integer 3, but 2.5 stays a double because no integer converts back to it.
EventValue ToEventValue(const ScriptValue& value) {
    if (value.IsNil()) return {};
    if (value.Is<bool>()) return value.To<bool>();
    if (!value.Is<double>()) return value.To<std::string>();
    const double number = value.To<double>();
    const int64_t integer = ToLong(number);
    return static_cast<double>(integer) == number ? EventValue(integer) : EventValue(number);
}

// The cast doesn't check the number, so values that the enumeration doesn't name reach `PostData`
// as they are.
void PostNumbered(DataPostManager& self, int32_t type, const std::string& tag, EventProperties* properties) {
    self.PostData(static_cast<FunnelDataType>(type), tag, properties);
}

// Returns the map it was given, not a copy, so that a script can go on using the result. The
// manager parameter is unused because the function called is static.
EventProperties* AddProperty(DataPostManager&, EventProperties* map, const std::string& key, const ScriptValue& value) {
    DataPostManager::AddKeyValueToDictionary(map, key, ToEventValue(value));
    return map;
}

// Unlike `AddProperty`, this takes only strings, so no conversion to `EventValue` is needed here.
EventProperties* AddAttributionValue(EventProperties* map, const std::string& key, const std::string& value) {
    AFSdkManager::AddKeyValueToDictionary(map, key, value);
    return map;
}

}  // namespace

SCRIPT_TABLE(FunnelDataType) {
    for (const FunnelDataType type : AllFunnelDataTypes()) exports.Constant(Name(type), type);
}

SCRIPT_CLASS(DataPostManager) {
    exports.Property<[] { return &DataPostManager::sharedInstance(); }>("sharedInstance");
    exports.Property<&DataPostManager::iUid>();
    exports.Function<&PostNumbered>("PostData");
    // `PostData` is overloaded, so its address alone would be ambiguous. The signature selects the
    // version that takes the event's name as a string.
    exports.Function<Overload<void(const std::string&, const std::string&, EventProperties*)>(
        &DataPostManager::PostData)>();
    exports.Function<&DataPostManager::GetEventPropertiesDic>();
    exports.Function<&AddProperty>("AddKeyValueToDictionary");
    exports.Function<&DataPostManager::GetPhoneMessages>();
}

SCRIPT_CLASS(AFSdkManager) {
    exports.Function<&AFSdkManager::AFReportLoginEvent>();
    exports.Function<&AFSdkManager::GetEventDataDic>();
    exports.Function<&AddAttributionValue>("AddKeyValueToDictionary");
    exports.Function<&AFSdkManager::AFReportData>();
}

SCRIPT_CLASS(ClientInfo) {
    exports.Constructor<>();
    // The explicit template argument rules out the plain `ToText` function for `EventValue`.
    exports.Function<&ToText<ClientInfo>>("ToString");
    // Fields are bound one by one, so a field added to `ClientInfo` needs its own line here before
    // scripts can use it.
    exports.Property<&ClientInfo::deviceId>();
    exports.Property<&ClientInfo::deviceType>();
    exports.Property<&ClientInfo::deviceIdfa>();
    exports.Property<&ClientInfo::deviceMac>();
    exports.Property<&ClientInfo::inCountry>();
    exports.Property<&ClientInfo::phoneType>();
    exports.Property<&ClientInfo::deviceName>();
    exports.Property<&ClientInfo::deviceVersion>();
    exports.Property<&ClientInfo::osVersion>();
    exports.Property<&ClientInfo::osName>();
    exports.Property<&ClientInfo::isBreak>();
    exports.Property<&ClientInfo::clientVersion>();
    exports.Property<&ClientInfo::network>();
    exports.Property<&ClientInfo::resolution>();
    exports.Property<&ClientInfo::region_id>();
    exports.Property<&ClientInfo::language>();
    exports.Property<&ClientInfo::app_id>();
    exports.Property<&ClientInfo::imei>();
    exports.Property<&ClientInfo::platform_id>();
    exports.Property<&ClientInfo::channel_id>();
    exports.Property<&ClientInfo::distributor_id>();
    exports.Property<&ClientInfo::store_name>();
    exports.Property<&ClientInfo::verified>();
    exports.Property<&ClientInfo::age>();
    exports.Property<&ClientInfo::accountType>();
    exports.Property<&ClientInfo::o7_uid>();
    exports.Property<&ClientInfo::o7_udid>();
    exports.Property<&ClientInfo::app_version_name>();
    exports.Property<&ClientInfo::package_name>();
}

}  // namespace Quillory
