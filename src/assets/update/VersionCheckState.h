#pragma once

#include "assets/update/StateManagerSingle.h"
#include "core/profiling/Stopwatch.h"
#include "platform/http/WebRequest.h"

namespace Quillory {

/// Compares the versions of the installed files, the downloads and the server, and decides what to do next.
class VersionCheckState final : public IState {
public:
    void Enter() override;
    void Exit() override;

    /// Whether the downloads belong to another version of the application. False if one of the versions is unknown.
    static bool _checkNeedClean();

private:
    void CheckServer();
    Routine LoadServerVersion();
    std::shared_ptr<WebRequest> SendRequest(const std::string& url);
    void Fail(const WebRequest& request);
    void ChooseNextState(bool isListed);

    /// The latest request to the server. Null after `Exit`.
    std::shared_ptr<WebRequest> mHttpRequest;
    Stopwatch mStopwatch;
};

/// Finds the checksum of an archive in the server's list. Returns false if the archive isn't listed.
bool FindArchive(std::string_view list, const std::string& archive, std::string& md5);

}  // namespace Quillory
