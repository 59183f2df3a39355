#pragma once

#include <string>

#include "engine/application/Language.h"

namespace Quillory {

/// What services and servers want to know of the device. What the device does not tell is empty.
struct DeviceQueries {
    /// The device's id, the same from the first start on: the setting "device-id", or one that is made up and kept.
    static std::string DeviceId();
    /// The first IPv4 address that leads out of the device.
    static std::string GetIPAddress();
    /// The address of the first network interface that has one, as twelve digits.
    static std::string GetMacAddress();
    /// The kind of the network: "wifi", "3G/4G", or empty without one.
    static std::string GetNetType();
    /// The code of a language in the forms that the services have always been sent, "zh" and "cht", "fra" and "IT".
    static std::string GetCountryCode(SystemLanguage language);

    /// The kind of the device: "Handheld", "Console" or "Desktop".
    static std::string DeviceType();
    static std::string ProcessorType();
    static int SystemMemoryMegabytes();
    static std::string Manufacturer();
};

}  // namespace Quillory
