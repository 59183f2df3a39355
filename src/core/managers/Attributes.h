#pragma once

namespace Quillory {

/// Session IDs that managers declare with `MgrAttribute`. Nothing reads them at present.
struct Core {
    static constexpr int coreSessionID = 65535;
    static constexpr int globalSessionID = 32767;
};

/// The session ID of a manager class. Nothing reads it at present. Example of a declaration in the class:
/// `static constexpr MgrAttribute Mark{Core::coreSessionID};`
struct MgrAttribute {
    int session;
};

/// Describes the purpose of a settings class.
struct SettingsAttribute {
    const char* desc;
};

}  // namespace Quillory
