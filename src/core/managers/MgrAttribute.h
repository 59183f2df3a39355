#pragma once

namespace Quillory {

/// The sessions that a manager can belong to.
struct Core {
    static constexpr int coreSessionID = 65535;
    static constexpr int globalSessionID = 32767;
};

/// Marks a manager with its session: `static constexpr MgrAttribute Mgr{Core::coreSessionID}`.
struct MgrAttribute {
    int session;
};

}  // namespace Quillory
