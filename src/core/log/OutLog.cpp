#include "core/log/OutLog.h"

#include "core/CoreServices.h"
#include "core/log/LogManager.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

/// Telemetry event number for errors.
constexpr int ERROR_REPORT = 43;

struct ScopedFlag {
    explicit ScopedFlag(bool& flag) : raised(flag) { raised = true; }
    ~ScopedFlag() { raised = false; }
    bool& raised;
};

}  // namespace

void OutLog::Start() {
    Debug::Subscribe(Bind<void(std::string_view, std::string_view, LogLevel), &OutLog::HandleLog>(this));
}

void OutLog::OnDestroy() {
    Debug::Unsubscribe(Bind<void(std::string_view, std::string_view, LogLevel), &OutLog::HandleLog>(this));
}

void OutLog::HandleLog(std::string_view message, std::string_view stackTrace, LogLevel level) {
    if (level != LogLevel::Error && level != LogLevel::Exception) return;
    // Ignore errors that are logged while reporting one, to avoid endless recursion.
    if (mReporting) return;
    // Report each error once. Errors without a message are deliberately reported each time.
    const bool isNew = mLogs.emplace(message, stackTrace).second;
    if (!isNew && !message.empty()) return;
    const ScopedFlag reporting(mReporting);
    const TelemetryProperties error = {{"logString", std::string(message)}, {"stackTrace", std::string(stackTrace)}};
    Runtime::State<CoreServices>().telemetry(ERROR_REPORT, "Error", error);
    LogManager::Log(std::string(stackTrace).append("-").append(message));
}

}  // namespace Quillory
