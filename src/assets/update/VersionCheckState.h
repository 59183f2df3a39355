#pragma once

#include "assets/update/StateManagerSingle.h"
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
    /// Waits for the answer to a question; none, and the error state, when it fails.
    Routine Ask(std::string url, const char* name, std::shared_ptr<std::optional<std::string>> answer);
    void Fail(const WebRequest& request);
    void Decide(bool isListed);

    std::shared_ptr<WebRequest> mHttpRequest;
};

/// Finds the check sum of the wanted archive in the server's list.
bool FindArchive(std::string_view list, const std::string& archive, std::string& md5);

}  // namespace Quillory
