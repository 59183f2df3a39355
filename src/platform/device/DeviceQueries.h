#pragma once

#include <string>

#include "engine/application/Language.h"

namespace Quillory {

/// Information about the device for external services and servers. Unknown values are empty.
struct DeviceQueries {
    /// Returns the setting "device-id". If it is empty, returns a random ID, which is created on the first start and
    /// stored.
    static std::string DeviceId();
    /// Returns the IPv4 address of the first active network interface, ignoring loopback.
    static std::string GetIPAddress();
    /// Returns the MAC address of the first active network interface, as twelve hexadecimal digits.
    static std::string GetMacAddress();
    /// Returns the network type: "wifi", "3G/4G", or empty if there is no network.
    static std::string GetNetType();
    /// Returns the language code that external services expect. The codes don't follow any standard: examples are "zh",
    /// "cht", "fra" and "IT".
    static std::string GetCountryCode(SystemLanguage language);

    /// Returns the device type: "Handheld", "Console" or "Desktop".
    static std::string DeviceType();
    /// Returns the processor's name or, if the system doesn't report one, its architecture.
    static std::string ProcessorType();
    static int SystemMemoryMegabytes();
    static std::string Manufacturer();
};

}  // namespace Quillory
