/*
 * Formats messages and exceptions as text for `LogManager::Log`, which drops them unless file
 * logging is enabled.
 */
#include "core/log/GameCoreLogHandler.h"

#include "core/log/LogManager.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

void GameCoreLogHandler::Write(LogLevel level, const SceneObject* context, std::string_view message) {
    // Without a context the name is empty, as in `Warning: - text`.
    LogManager::Log(Format("{0}:{1} - {2}", Name(level), context ? context->Name() : "", message));
}

void GameCoreLogHandler::LogException(const std::exception& exception, const SceneObject*) {
    LogManager::Log(TypeName(typeid(exception)) + ": " + exception.what());
}

}  // namespace Quillory
