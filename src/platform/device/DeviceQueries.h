#pragma once

#include <string>

#include "engine/application/Language.h"

namespace Quillory {

/// Information about the device for external services and servers. Unknown values are empty.
struct DeviceQueries {
    /// Returns the setting "device-id" or, if it is empty, a random id that is created on the first start and stored.
    static std::string DeviceId();
    /// Returns the IPv4 address of the first active network interface, ignoring loopback.
    static std::string GetIPAddress();
    /// Returns the MAC address of the first active network interface, as twelve hexadecimal digits.
    static std::string GetMacAddress();
    /// Returns the type of network: "wifi", "3G/4G", or empty if there is none.
    static std::string GetNetType();
    /// Returns the code that external services expect for a language. The codes follow no standard, for example "zh",
    /// "cht", "fra" and "IT".
    static std::string GetCountryCode(SystemLanguage language);

    /// Returns the type of device: "Handheld", "Console" or "Desktop".
    static std::string DeviceType();
    static std::string ProcessorType();
    static int SystemMemoryMegabytes();
    static std::string Manufacturer();
};

}  // namespace Quillory
