#pragma once

#include <span>

#include "core/managers/Manager.h"
#include "engine/base/Error.h"
#include "protocol/messages/Common.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

/// Returns the `ProfileManager`, which contains the config tables. Throws `Error` if it doesn't exist.
inline ProfileManager& Tables() {
    return need(Manager::Get<ProfileManager>(), "config tables");
}

/// Returns the values of an optional list. Empty if it is missing.
inline std::span<const int32_t> ValuesOf(const Optional<PbProtocol::vecint>& list) {
    return list ? std::span(list->values) : std::span<const int32_t>();
}
inline std::span<const std::string> ValuesOf(const Optional<PbProtocol::vecstr>& list) {
    return list ? std::span(list->strlist) : std::span<const std::string>();
}

}  // namespace Quillory
