#pragma once

#include <cstdint>

namespace Quillory {

/// How the player signs in. The values are stored on the device, so they must not change.
enum class ChannelClientType : int32_t { Guest = 0, GooglePlayGames = 2, Facebook, Apple, Quillory, Oskara };

}  // namespace Quillory
