#include "core/log/LogManager.h"

#include "core/settings/Settings.h"
#include "core/strings/CivilTime.h"
#include "core/strings/Utf16.h"
#include "engine/application/Application.h"
#include "engine/base/Format.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/time/Clock.h"

namespace Quillory {

bool LogManager::Enabled() {
    return Settings::Get("log-file") == "yes";
}

std::string LogManager::filePath() {
    const CivilTime now = CivilTime::Local(Clock::Current().Wall() / 1000);
    std::string model = Application::Current().device.model;
    std::replace_if(model.begin(), model.end(), [](char sign) { return sign == '/' || sign == '\\'; }, '_');
    return Format("{0}/Log/{1} {2}_{3:D2}_{4}.txt", Folders::PersistentData(), now.Date(), now.hour, now.minute, model);
}

void LogManager::Log(std::string_view message) {
    if (Enabled()) WriteToStream(LogFormat(message) + "\n");
}

std::string LogManager::LogFormat(std::string_view message) {
    return Format("{0}:\t***{1}", static_cast<float>(Clock::SecondsSinceStart()), message);
}

void LogManager::WriteToStream(std::string_view text) {
    const std::u16string units = ToUtf16(text);
    Files::Append(filePath(), {reinterpret_cast<const char*>(units.data()), 2 * units.size()});
}

}  // namespace Quillory
