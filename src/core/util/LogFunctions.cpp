#include "core/util/LogFunctions.h"

#include "core/log/LogManager.h"
#include "engine/base/Debug.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"

namespace Quillory {

void Util::Log_Dev(std::string_view text) {
    Debug::LuaLog(text);
}

void Util::LogWarning(std::string_view text) {
    if constexpr (IsAutoLoginDefine()) LogManager::Log(text);
}

void Util::LogError(std::string_view text) {
    if (Debug::LuaLogError(text)) return;
    Files::Append(Folders::ApplicationData() + "/Game/TXT/CrashLog.txt", std::string("\r\n").append(text));
}

void Util::EnableLogger(bool on) {
    Debug::SetEnabled(on);
}

}  // namespace Quillory
