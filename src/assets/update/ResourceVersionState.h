#pragma once

#include "assets/update/HttpDownLoad.h"
#include "assets/update/StateManagerSingle.h"
#include "assets/update/ZipCoroutine.h"
#include "core/profiling/Stopwatch.h"

namespace Quillory {

/// Downloads the archive with the new resources, verifies it and installs its files.
class ResourceVersionState final : public IState {
public:
    /// Starts the download, unless there is nothing to download, or the player doesn't want to retry an update that has
    /// failed before.
    void Enter() override;
    /// Reports a wrong checksum after a download, and downloads the archive again if the player confirms. The update
    /// itself doesn't call this; it switches to `ResourceVersionErrorState`.
    void _onMd5CompareError();

private:
    /// Asks whether to try an update again with which the player couldn't enter the game before.
    void AskBeforeRetry();
    void OnNotice(bool yes);
    void RequestSize();
    /// Called when the server has reported the size of the archive. Before a large download on a mobile network, asks
    /// the player.
    void OnSize(WebRequest& request);
    void Start();
    void OnDownLoaded(bool success);
    void OnProgress(float fraction);
    /// Verifies the checksum of the downloaded archive. Then unpacks it, or fails.
    Routine CompareMd5();
    /// Unpacks the archive and installs its files.
    Routine StartZip();
    void Fail(const char* tips, const std::string& error);

    std::string mSourceDownLoadUrl;
    std::string mPersistZipFile;
    std::unique_ptr<HttpDownLoad> mHttpDownLoad;
    std::unique_ptr<ZipCoroutine> mZipCoroutine;
    int64_t mTotalLength = 0;
    Stopwatch mStopwatch;
};

}  // namespace Quillory
