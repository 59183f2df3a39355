#pragma once

#include "assets/update/StateManagerSingle.h"
#include "core/profiling/Stopwatch.h"
#include "platform/http/WebRequest.h"

namespace Quillory {

/// Compares the versions of the installed files, the downloads and the server, and decides what to do next.
class VersionCheckState final : public IState {
public:
    /// Checks the files on the device first. The server is only asked if they can be used.
    void Enter() override;
    void Exit() override;

    /// Whether the downloads belong to another version of the application. False if one of the versions is unknown.
    static bool _checkNeedClean();

private:
    /// Asks the server for its version. Without an address, goes to the next state immediately.
    void CheckServer();
    /// Downloads the server's version file, then its list of archives.
    Routine LoadServerVersion();
    /// Reads the downloaded version file. If that fails, goes to the error state and returns false.
    bool ReadServerVersion(const WebRequest& request);
    /// Looks for the archive that updates this device, then goes to the next state.
    void ReadArchiveList(const WebRequest& request);
    std::shared_ptr<WebRequest> SendRequest(const std::string& url);
    void Fail(const WebRequest& request);
    /// `hasArchive` says whether the server offers an archive that updates this device to the server's version.
    void ChooseNextState(bool hasArchive);

    /// The latest request to the server. Null after `Exit`.
    std::shared_ptr<WebRequest> mHttpRequest;
    Stopwatch mStopwatch;
};

/// Returns the checksum of an archive from the server's list. Nullopt if the archive isn't listed.
std::optional<std::string> FindChecksum(std::string_view list, const std::string& archive);

}  // namespace Quillory
