#pragma once

#include <cstdint>

namespace Quillory {

/// The way in which a player signs in. The numbers are kept on the device.
enum class ChannelClientType : int32_t { Guest = 0, GooglePlayGames = 2, Facebook, Apple, Quillory, Oskara };

}  // namespace Quillory
