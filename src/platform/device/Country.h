#pragma once

#include <cstdint>
#include <string>

namespace Quillory {

/// The three letters of the region of the device's locale; "IVC" when neither it nor the host names one.
std::string GetCurrentCountryCode();
/// The API level of Android; 0, and an error line, when the host does not tell it.
int32_t GetSDKInt();

}  // namespace Quillory
