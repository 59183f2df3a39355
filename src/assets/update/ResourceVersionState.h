#pragma once

#include "assets/update/HttpDownLoad.h"
#include "assets/update/StateManagerSingle.h"
#include "assets/update/ZipCoroutine.h"
#include "core/profiling/Stopwatch.h"

namespace Quillory {

/// Brings the archive with the new resources to the device, checks it and puts its files in place.
class ResourceVersionState final : public IState {
public:
    void Enter() override;
    /// Another notice of a wrong check sum, for after a download: yes fetches the archive again without asking for its
    /// size. The flow itself goes to its error state.
    void _onMd5CompareError();

private:
    void OnNotice(bool yes);
    void AskForSize();
    void OnSize(WebRequest& request);
    void Start();
    void OnDownLoaded(bool success);
    void OnProgress(float fraction);
    Routine CompareMd5();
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
