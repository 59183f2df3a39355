#pragma once

#include <string>

#include "engine/application/Language.h"

namespace Quillory {

/// What services and servers want to know of the device. What the device does not tell is empty.
struct DeviceQueries {
    /// The same from the first start on: the setting "device-id", or one that is made up and kept.
    static std::string DeviceId();
    /// The first IPv4 address that leads out of the device.
    static std::string GetIPAddress();
    /// Of the first network interface that has one, as twelve digits.
    static std::string GetMacAddress();
    /// "wifi", "3G/4G", or empty without a network.
    static std::string GetNetType();
    /// In the forms that the services have always been sent, "zh" and "cht", "fra" and "IT".
    static std::string GetCountryCode(SystemLanguage language);

    /// "Handheld", "Console" or "Desktop".
    static std::string DeviceType();
    static std::string ProcessorType();
    static int SystemMemoryMegabytes();
    static std::string Manufacturer();
};

}  // namespace Quillory
