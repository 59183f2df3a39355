#include "assets/update/HttpDownLoad.h"
#include "assets/update/PendingUpdate.h"
#include "assets/update/ResUpdateManager.h"
#include "assets/update/StateManagerSingle.h"
#include "assets/update/VersionUpdateUtil.h"
#include "assets/update/ZipCoroutine.h"
#include "core/util/Hashes.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "engine/files/Files.h"
#include "engine/time/Time.h"
#include "platform/telemetry/DataPostManager.h"

namespace Quillory {

namespace {

/// Downloads on a carrier's network ask first when they are larger.
constexpr float kLargeDownloadMb = 80;

void Go(StateEnum state) {
    StateManagerSingle::Instance().TransitToState(state);
}

VersionUpdateWindow& Window() {
    return *ResUpdateManager::Current().versionUpdateWindow;
}

std::string Join(const std::string& a, const std::string& b) {
    return a.ends_with('/') ? a + b : a + "/" + b;
}

/// Empty for a file that cannot be read.
std::string Md5Of(const std::string& path) {
    try {
        return Util::md5file(path);
    } catch (const Error&) {
        return {};
    }
}

/// Brings the archive with the new resources to the device, checks it and puts its files in place.
class ResourceVersionState final : public IState {
    void Enter() override;

    void OnSize(WebRequest& request);
    void Start();
    void OnDownLoaded(bool success);
    void OnProgress(float fraction);
    void CompareMd5();
    Routine StartZip();
    void Fail(const char* tips, const std::string& error);
    void TakeVersion();

    std::string mSourceDownLoadUrl;
    std::string mPersistZipFile;
    std::unique_ptr<HttpDownLoad> mHttpDownLoad;
    std::unique_ptr<ZipCoroutine> mZipCoroutine;
    int64_t mTotalLength = 0;
    double mSince = 0;
};

void ResourceVersionState::Fail(const char* tips, const std::string& error) {
    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    update.ErrorTips = tips;
    update.Error = error;
    Go(StateEnum::ResourceVersionErrorState);
}

void ResourceVersionState::TakeVersion() {
    const VersionUpdateUtil& update = VersionUpdateUtil::Get();
    VersionUpdateUtil::WriteVersionData(update.ServerVersionData, VersionUpdateUtil::VersionFilePersistentPath());
    Go(StateEnum::AllSuccessState);
}

void ResourceVersionState::Enter() {
    const VersionUpdateUtil& update = VersionUpdateUtil::Get();
    const VersionData& server = update.ServerVersionData;
    const std::string archive = update.PersistentData.SourceVersion + "_" + server.SourceVersion + ".zip";
    mSourceDownLoadUrl = Join(Join(Join(Join(VersionUpdateUtil::SourceUrl(server), VersionUpdateUtil::VersionFolder()),
                                        server.AppVersion), server.SourceVersion), archive);
    const std::string versionFile = VersionUpdateUtil::VersionFilePersistentPath();
    mPersistZipFile = versionFile.substr(0, versionFile.rfind('/') + 1) + update.PersistentData.AppVersion + "_" + archive;
    const EventProperties properties{{"ResourceVersionEnter", mPersistZipFile}};
    DataPostManager::sharedInstance().PostData(FDT_DOWNLOAD_HOT_FIX_BUNDLE, mPersistZipFile, &properties);
    if (update.DlcMd5.empty()) {
        Debug::LogError("ResourceVersionState dlcmd5 filename is invalid ");
        return TakeVersion();
    }
    mSince = Time::RealtimeSinceStartup();
    mHttpDownLoad = std::make_unique<HttpDownLoad>();
    mHttpDownLoad->onSuccess = [this](bool success) { OnDownLoaded(success); };
    mHttpDownLoad->onProgress = [this](float fraction) { OnProgress(fraction); };
    mHttpDownLoad->GetDownLoadSize(mSourceDownLoadUrl, [this](WebRequest& request) { OnSize(request); });
}

void ResourceVersionState::OnSize(WebRequest& request) {
    const auto length = request.Succeeded() ? request.Response()->ContentLength() : std::nullopt;
    if (!length) {
        mHttpDownLoad->error = request.Exception().empty() ? "The server does not tell the size" : request.Exception();
        return OnDownLoaded(false);
    }
    mTotalLength = *length;
    const EventProperties properties{
        {"CostTime", std::to_string(static_cast<int64_t>((Time::RealtimeSinceStartup() - mSince) * 1000))}};
    DataPostManager::sharedInstance().PostData(FDT_DOWNLOAD_HOT_FIX_BUNDLE, mPersistZipFile, &properties);

    const int64_t remaining = mTotalLength - FileSize(mPersistZipFile);
    if (!Application::Current().carrierNetwork || ByteToMb(remaining) <= kLargeDownloadMb) return Start();
    Window().PopNoticeWithLanguage("Traffic_Update_Tips", 2,
                                   [this](bool yes) { yes ? Start() : Go(StateEnum::AllSuccessState); }, "Button_Sure");
}

void ResourceVersionState::Start() {
    mHttpDownLoad->Start(mSourceDownLoadUrl, mTotalLength, mPersistZipFile);
}

void ResourceVersionState::OnProgress(float fraction) {
    Window().SetPercent(fraction);
    const auto up = [](float value) { return static_cast<int64_t>(std::ceil(value)); };
    Window().SetContenx(Format(Window().Localize("To_update"), up(mHttpDownLoad->speed()),
                               up(ByteToMb(mHttpDownLoad->fileLength)), up(ByteToMb(mHttpDownLoad->totalLength))));
}

void ResourceVersionState::OnDownLoaded(bool success) {
    if (!success) return Fail("Download_Error_Content", "Download Fail ：" + mHttpDownLoad->error);
    CompareMd5();
}

void ResourceVersionState::CompareMd5() {
    Window().SetContenxWithLanguage("Check_The_File");
    const std::string& expected = VersionUpdateUtil::Get().DlcMd5;
    const std::string md5 = Md5Of(mPersistZipFile);
    if (md5 == expected) {
        ResUpdateManager::Current().StartCoroutine(StartZip());
        return;
    }
    Files::Delete(mPersistZipFile);
    Fail("TestingFileError_Content", Format("DlcMd5 != LocalMd5 :{0}&&&{1}", md5, expected));
}

Routine ResourceVersionState::StartZip() {
    mZipCoroutine = std::make_unique<ZipCoroutine>();
    mZipCoroutine->onProgress = [](float fraction) { Window().SetPercent(fraction); };
    Window().SetContenxWithLanguage("Ready_To_update");
    const std::string folder = PendingUpdate::Begin();
    co_await ResUpdateManager::Current().StartCoroutine(mZipCoroutine->StartDecompress(mPersistZipFile, folder));
    std::string error = mZipCoroutine->error;
    if (error.empty() && !PendingUpdate::Complete(VersionUpdateUtil::Get().ServerVersionData)) error = "cannot write";
    if (error.empty() && !PendingUpdate::Finish()) error = "cannot move";
    if (!error.empty()) {
        Fail("decompression_Error", Format("decompression error :{0}", error));
        co_return;
    }
    Files::Delete(mPersistZipFile);
    Go(StateEnum::AllSuccessState);
}

REGISTER_STATE(ResourceVersionState, ResourceVersionState)

}  // namespace

}  // namespace Quillory
