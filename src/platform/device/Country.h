#pragma once

#include <cstdint>
#include <string>

namespace Quillory {

/// Returns the three-letter country code of the device's locale. If the locale has no country, Android's host
/// application is asked for one. "IVC" if the country is unknown.
std::string GetCurrentCountryCode();
/// Returns the Android API level. Logs an error and returns 0 if the host application doesn't report it.
int32_t GetSDKInt();

}  // namespace Quillory
