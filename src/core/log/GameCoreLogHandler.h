#pragma once

#include "engine/base/Debug.h"

namespace Quillory {

class SceneObject;

/// Writes messages to the log file instead of the normal log. Unused: the game logs through `Debug`.
class GameCoreLogHandler {
public:
    /// `context` is the scene object that the message is about. It may be null.
    template <class... Arguments>
    void LogFormat(LogLevel level, const SceneObject* context, std::string_view format, const Arguments&... arguments) {
        Write(level, context, Format(format, arguments...));
    }
    void LogException(const std::exception& exception, const SceneObject* context);

private:
    void Write(LogLevel level, const SceneObject* context, std::string_view message);
};

}  // namespace Quillory
