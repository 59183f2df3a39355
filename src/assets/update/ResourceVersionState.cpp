#include "assets/update/ResourceVersionState.h"

#include "assets/update/PendingUpdate.h"
#include "assets/update/ResUpdateManager.h"
#include "assets/update/UpdateTrial.h"
#include "assets/update/VersionUpdateUtil.h"
#include "core/strings/Md5.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "engine/files/Files.h"
#include "engine/jobs/Jobs.h"
#include "platform/telemetry/DataPostManager.h"

namespace Quillory {

namespace {

/// On a mobile network, the player is asked before a download of more than this many MiB.
constexpr float kLargeDownloadMb = 80;

/// Shared with the thread that moves the files, which may outlive the coroutine.
struct InstallWork {
    std::string folder;
    std::atomic<float> progress = 0;
    std::string error;
};

/// Starts to install the unpacked files: declares them complete, then moves them into place. If the game is killed in
/// between, the next start continues to move them.
JobHandle StartInstalling(const std::shared_ptr<InstallWork>& work) {
    const VersionUpdateUtil& update = VersionUpdateUtil::Get();
    return Jobs::Schedule(
        [work, version = update.ServerVersionData, archive = update.DlcFileName, md5 = update.DlcMd5] {
            if (!PendingUpdate::Complete(version, archive, md5)) work->error = "cannot write";
            else if (!PendingUpdate::Finish(&work->progress)) work->error = "cannot move";
        });
}

}  // namespace

void ResourceVersionState::Fail(const char* tips, const std::string& error) {
    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    update.ErrorTips = tips;
    update.Error = error;
    GoTo(StateEnum::ResourceVersionErrorState);
}

void ResourceVersionState::Enter() {
    const VersionUpdateUtil& update = VersionUpdateUtil::Get();
    mSourceDownLoadUrl = VersionUpdateUtil::ResourceUrl(update.ServerVersionData, update.DlcFileName);
    mPersistZipFile = update.ArchivePath();
    EventProperties properties{{"ResourceVersionEnter", mPersistZipFile}};
    DataPostManager::sharedInstance().PostData(FDT_DOWNLOAD_HOT_FIX_BUNDLE, mPersistZipFile, &properties);

    // If the server lists the archive without a checksum, there is nothing to download, and the device only takes over
    // the new version number.
    if (update.DlcMd5.empty()) {
        Debug::LogError("ResourceVersionState dlcmd5 filename is invalid ");
        VersionUpdateUtil::WriteVersionData(update.ServerVersionData, VersionUpdateUtil::VersionFilePersistentPath());
        return GoTo(StateEnum::AllSuccessState);
    }

    if (UpdateTrial::HasFailed(update.DlcFileName, update.DlcMd5)) AskBeforeRetry();
    else RequestSize();
}

void ResourceVersionState::AskBeforeRetry() {
    const auto answer = [this](bool yes) {
        if (!yes) return GoTo(StateEnum::AllSuccessState);
        UpdateTrial::AllowRetry();
        RequestSize();
    };
    ResUpdateManager::Window().PopNoticeWithLanguage("Update_Has_Failed", VersionUpdateWindow::kCancelAndConfirm,
                                                     answer, "Btn_Retry");
}

void ResourceVersionState::RequestSize() {
    mStopwatch.Reset();
    mStopwatch.Start();
    mHttpDownLoad = std::make_unique<HttpDownLoad>();
    mHttpDownLoad->onSuccess = [this](bool success) { OnDownLoaded(success); };
    mHttpDownLoad->onProgress = [this](float fraction) { OnProgress(fraction); };
    mHttpDownLoad->GetDownLoadSize(mSourceDownLoadUrl, [this](WebRequest& request) { OnSize(request); });
}

void ResourceVersionState::OnSize(WebRequest& request) {
    const auto length = request.Succeeded() ? request.Response()->ContentLength() : std::nullopt;
    if (!length) {
        if (request.Succeeded()) mHttpDownLoad->error = "The server doesn't report the size of the file";
        return OnDownLoaded(false);
    }
    mTotalLength = *length;
    // Report how long this request has taken, not the download.
    DataPostManager::sharedInstance().PostTime(FDT_DOWNLOAD_HOT_FIX_BUNDLE, mPersistZipFile, mStopwatch);

    const int64_t remaining = mTotalLength - FileSize(mPersistZipFile);
    const bool isExpensive = Application::Current().carrierNetwork && ByteToMb(remaining) > kLargeDownloadMb;
    if (!isExpensive) return Start();
    // If the player declines the download, the game starts without the update.
    const auto answer = [this](bool yes) { yes ? Start() : GoTo(StateEnum::AllSuccessState); };
    ResUpdateManager::Window().PopNoticeWithLanguage("Traffic_Update_Tips", VersionUpdateWindow::kCancelAndConfirm,
                                                     answer, "Button_Sure");
}

void ResourceVersionState::Start() {
    mHttpDownLoad->Start(mSourceDownLoadUrl, mTotalLength, mPersistZipFile);
}

void ResourceVersionState::OnProgress(float fraction) {
    ResUpdateManager::Window().SetPercent(fraction);
    ResUpdateManager::Window().ShowDownload(mHttpDownLoad->speed(), mHttpDownLoad->fileLength,
                                            mHttpDownLoad->totalLength);
}

void ResourceVersionState::OnDownLoaded(bool success) {
    if (!success) return Fail("Download_Error_Content", "Download Fail ：" + mHttpDownLoad->error);
    ResUpdateManager::Current().StartCoroutine(CompareMd5());
}

Routine ResourceVersionState::CompareMd5() {
    ResUpdateManager::Window().SetContenxWithLanguage("Check_The_File");
    const auto md5 = std::make_shared<std::string>();
    const JobHandle job = Jobs::Schedule([md5, path = mPersistZipFile] { *md5 = Md5::OfFile(path).value_or(""); });
    while (!job.IsCompleted()) co_await NextFrame{};
    const std::string& expected = VersionUpdateUtil::Get().DlcMd5;
    if (*md5 == expected) {
        ResUpdateManager::Current().StartCoroutine(StartZip());
        co_return;
    }
    Files::Delete(mPersistZipFile);
    Fail("TestingFileError_Content", Format("DlcMd5 != LocalMd5 :{0}&&&{1}", *md5, expected));
}

void ResourceVersionState::_onMd5CompareError() {
    ResUpdateManager::Window().PopNoticeWithLanguage(
        "TestingFileError_Content", VersionUpdateWindow::kCancelAndConfirm, [this](bool yes) { OnNotice(yes); },
        "Button_Sure");
}

void ResourceVersionState::OnNotice(bool yes) {
    Files::Delete(mPersistZipFile);
    if (yes && mHttpDownLoad) Start();
    else GoTo(StateEnum::AllSuccessState);
}

// Unpacks the downloaded archive and installs its files. If the game is killed in the meantime, it still starts: see
// `PendingUpdate`.
Routine ResourceVersionState::StartZip() {
    mZipCoroutine = std::make_unique<ZipCoroutine>();
    mZipCoroutine->onProgress = [](float fraction) { ResUpdateManager::Window().SetPercent(fraction); };
    ResUpdateManager::Window().SetContenxWithLanguage("Ready_To_update");

    // Create an empty folder for the new files. This fails if an earlier update is still waiting there, and can't be
    // moved into place.
    const auto work = std::make_shared<InstallWork>();
    const JobHandle job = Jobs::Schedule([work] { work->folder = PendingUpdate::Begin(); });
    while (!job.IsCompleted()) co_await NextFrame{};
    if (work->folder.empty()) {
        co_return Fail("decompression_Error", "decompression error :the previous update can't be installed");
    }

    co_await ResUpdateManager::Current().StartCoroutine(mZipCoroutine->StartDecompress(mPersistZipFile, work->folder));
    std::string error = mZipCoroutine->error;
    if (error.empty()) {
        // Move the files from there into the game's folder.
        const JobHandle installing = StartInstalling(work);
        while (!installing.IsCompleted()) {
            ResUpdateManager::Window().SetPercent(work->progress);
            co_await NextFrame{};
        }
        error = work->error;
    }

    if (!error.empty()) co_return Fail("decompression_Error", Format("decompression error :{0}", error));
    Files::Delete(mPersistZipFile);
    GoTo(StateEnum::AllSuccessState);
}

REGISTER_STATE(ResourceVersionState, ResourceVersionState)

}  // namespace Quillory
