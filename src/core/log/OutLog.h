#pragma once

#include <set>

#include "engine/base/Debug.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Reports logged errors and exceptions to telemetry and to the log file. Reports the same error only once per run.
class OutLog final : public Component {
protected:
    void Start() override;
    void OnDestroy() override;

private:
    /// Called for each logged message.
    void HandleLog(std::string_view message, std::string_view stackTrace, LogLevel level);

    std::set<std::pair<std::string, std::string>> mLogs;
    bool mReporting = false;
};

}  // namespace Quillory
