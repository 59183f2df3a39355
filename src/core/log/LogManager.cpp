/*
 * Appends messages to a log file, each with the seconds since the start, if the setting `log-file`
 * is "yes". The file name is built anew for each write and contains the minute, so messages from
 * different minutes go to different files.
 */
#include "core/log/LogManager.h"

#include "core/Settings.h"
#include "core/log/DataLog.h"
#include "core/strings/CivilTime.h"
#include "engine/application/Application.h"
#include "engine/base/Clock.h"
#include "engine/base/Format.h"

namespace Quillory {

static std::string NameOfFile() {
    const CivilTime now = CivilTime::Local(Clock::Current().Wall() / 1000);
    std::string model = Application::Current().device.model;
    // A slash in the model name would otherwise act as a folder separator in the path.
    std::replace_if(
        model.begin(), model.end(), [](char sign) { return sign == '/' || sign == '\\'; }, '_');
    // At 9:05, the time part is `9_05`: only the minute is padded.
    return Format("{0} {1}_{2:D2}_{3}.txt", now.Date(), now.hour, now.minute, model);
}

bool LogManager::Enabled() {
    return Settings::Get("log-file") == "yes";
}

std::string LogManager::filePath() {
    return DataLog::PathOf(NameOfFile());
}

void LogManager::Log(std::string_view message) {
    if (Enabled()) WriteToStream(LogFormat(message) + "\n");
}

std::string LogManager::LogFormat(std::string_view message) {
    return Format("{0}:\t***{1}", static_cast<float>(Clock::SecondsSinceStart()), message);
}

void LogManager::WriteToStream(std::string_view text) {
    DataLog::Append(NameOfFile(), text);
}

}  // namespace Quillory
