#pragma once

#include "engine/base/Debug.h"

namespace Quillory {

class SceneObject;

/// Sends messages to the log file in place of the log. Nothing in the game uses it: it logs through `Debug`.
class GameCoreLogHandler {
public:
    /// Writes a message about a scene object, which may be none.
    template <class... Arguments>
    void LogFormat(LogLevel level, const SceneObject* context, std::string_view format, const Arguments&... arguments) {
        Write(level, context, Format(format, arguments...));
    }
    void LogException(const std::exception& exception, const SceneObject* context);

private:
    void Write(LogLevel level, const SceneObject* context, std::string_view message);
};

}  // namespace Quillory
