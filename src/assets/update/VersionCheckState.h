#pragma once

#include "assets/update/StateManagerSingle.h"
#include "core/profiling/Stopwatch.h"
#include "platform/http/WebRequest.h"

namespace Quillory {

/// Compares what is installed, what lies on the device and what the server has, and decides what to do.
class VersionCheckState final : public IState {
public:
    void Enter() override;
    void Exit() override;

    /// Whether what was downloaded belongs to another version of the application. Unknown versions are no reason.
    static bool _checkNeedClean();

private:
    void CheckServer();
    Routine LoadServerVersion();
    std::shared_ptr<WebRequest> Ask(const std::string& url);
    void Fail(const WebRequest& request);
    void Decide(bool isListed);

    /// The request of the question in flight.
    std::shared_ptr<WebRequest> mHttpRequest;
    Stopwatch mStopwatch;
};

/// Finds the check sum of the wanted archive in the server's list.
bool FindArchive(std::string_view list, const std::string& archive, std::string& md5);

}  // namespace Quillory
