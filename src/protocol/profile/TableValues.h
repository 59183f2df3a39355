#pragma once

#include <span>

#include "core/managers/Manager.h"
#include "engine/base/Error.h"
#include "protocol/messages/Common.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

/// The config tables, for code that cannot run without them.
inline ProfileManager& Tables() {
    return need(Manager::Get<ProfileManager>(), "config tables");
}

/// A list in a row; empty when the row lacks it.
inline std::span<const int32_t> ValuesOf(const Optional<PbProtocol::vecint>& list) {
    return list ? std::span(list->values) : std::span<const int32_t>();
}
inline std::span<const std::string> ValuesOf(const Optional<PbProtocol::vecstr>& list) {
    return list ? std::span(list->strlist) : std::span<const std::string>();
}

}  // namespace Quillory
