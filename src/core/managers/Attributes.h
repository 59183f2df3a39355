#pragma once

namespace Quillory {

/// The sessions that a manager can belong to.
struct Core {
    static constexpr int coreSessionID = 65535;
    static constexpr int globalSessionID = 32767;
};

/// The mark of a manager: `static constexpr MgrAttribute Mark{Core::coreSessionID};`
struct MgrAttribute {
    int session;
};

/// The mark of a class of settings, with what it is for.
struct SettingsAttribute {
    const char* desc;
};

}  // namespace Quillory
