/*
 * Builds the paths and addresses of the update's files, reads the version data kept in the shared
 * instance, and manages the marker files and archives on the device. Version files, markers and
 * archives lie in one folder and are told apart by their endings. A marker is named after the
 * installed versions, so it stops matching when the application or its resources change. The
 * instance methods that build names rely on version data that has been read before.
 */
#include "assets/update/VersionUpdateUtil.h"

#include "assets/Utility.h"
#include "core/Settings.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "platform/http/WebRequest.h"

namespace Quillory {

namespace {

std::string FolderOfVersions() {
    return Folders::PersistentData() + "/" + VersionUpdateUtil::VersionFolder() + "/";
}

/// Deletes all files with the given ending from the folder of the version file, except `keptFile`.
bool RemoveAll(std::string_view ending, std::string_view keptFile) {
    // `&=` evaluates its right side even after a failure, so one file that can't be deleted
    // doesn't protect the others.
    bool allDeleted = true;
    for (const std::string& name : Files::List(FolderOfVersions())) {
        if (name.ends_with(ending) && name != keptFile) allDeleted &= Files::Delete(FolderOfVersions() + name);
    }
    return allDeleted;
}

}  // namespace

VersionUpdateUtil& VersionUpdateUtil::Get() {
    return Runtime::State<VersionUpdateUtil>();
}

std::string VersionUpdateUtil::VersionFolder() {
    return "Version/" + Utility::GetPlatformName();
}

std::string VersionUpdateUtil::VersionFilePersistentPath() {
    return FolderOfVersions() + VersionFilename;
}

std::string VersionUpdateUtil::VersionFileStreamingPath() {
    return Folders::StreamingAssets() + "/" + VersionFolder() + "/" + VersionFilename;
}

std::string VersionUpdateUtil::VersionFileDebugPath() {
    return Folders::PersistentData() + "/" + VersionFilename;
}

std::string VersionUpdateUtil::ArchivePath() const {
    return FolderOfVersions() + PersistentData.AppVersion + "_" + DlcFileName;
}

// Only the setting may lack the final "/", since `SourceUrl` in a version file ends in one by
// convention. The callers append folders directly.
std::string VersionUpdateUtil::SourceUrl(const VersionData& data) {
    std::string url = Settings::Get("update-server");
    if (url.empty()) return data.SourceUrl;
    if (!url.ends_with('/')) url += '/';
    return url;
}

std::string VersionUpdateUtil::VersionFileUrl(const VersionData& data) {
    return SourceUrl(data) + VersionFolder() + "/" + data.AppVersion + "/" + VersionFilename;
}

std::string VersionUpdateUtil::ResourceUrl(const VersionData& data, const std::string& file) {
    return SourceUrl(data) + VersionFolder() + "/" + data.AppVersion + "/" + data.SourceVersion + "/" + file;
}

std::string VersionUpdateUtil::DescribeFailure(const WebRequest& request, std::string_view state,
                                               std::string_view name) {
    const WebResponse* response = request.Response();
    if (!response) return Format("{0} request {1} failed, {1}:{2}", state, name, request.url);
    if (!request.Succeeded()) {
        return Format("{0} request {1} failed, state error:{2}", state, name, Name(request.State()));
    }
    // A request that succeeded with an empty body still counts as a failure.
    if (!response->body.empty()) return {};
    return Format("{0} request {1} get filecontext failed, state error:{2}", state, name, Name(request.State()));
}

// A missing file is read as empty text, which `Read` rejects without logging. `PersistentData` is
// cleared in that case too.
bool VersionUpdateUtil::ReadPersistentData() {
    return PersistentData.Read(Files::Read(VersionFilePersistentPath()).value_or(""));
}

bool VersionUpdateUtil::WriteVersionData(const VersionData& data, const std::string& path) {
    return Files::Write(path, data.Print());
}

// If the request fails or the file is empty, `StreamingVersionData` keeps its content. A malformed
// file clears it.
Routine VersionUpdateUtil::ReadStreamingVersion() {
    const auto request = WebRequest::Send(WebRequest::OfFile(VersionFileStreamingPath()));
    co_await UntilDone(request);
    if (!request->Succeeded()) {
        Debug::LogError("{0}: {1}", request->url, request->Exception());
    } else if (!request->Response()->body.empty()) {
        Get().StreamingVersionData.Read(request->Response()->body);
    }
}

const VersionData& VersionUpdateUtil::InstalledVersion() {
    VersionUpdateUtil& update = Get();
    VersionData& data = update.StreamingVersionData;
    // Read a malformed file only once, because every telemetry event calls this function.
    const bool hasRead = std::exchange(update.mHasReadInstalled, true);
    // Nothing is read if `ReadStreamingVersion` has already filled the data.
    if (!hasRead && data.AppVersion.empty()) data.Read(Files::Read(VersionFileStreamingPath()).value_or(""));
    return data;
}

// The choice is made for each field separately, so two calls can get their values from different
// files.
std::string VersionUpdateUtil::CurrentValue(std::string VersionData::*field) {
    for (const VersionData* data : {&Get().ServerVersionData, &Get().PersistentData}) {
        if (!(data->*field).empty()) return data->*field;
    }
    return InstalledVersion().*field;
}

// The parameters are values because the coroutine continues after the caller's expression has
// ended. `copied` is only meaningful once the routine has finished.
Routine VersionUpdateUtil::CopyStreamFile2Persist(std::string source, std::string target,
                                                  std::shared_ptr<bool> copied) {
    const auto request = WebRequest::Send(WebRequest::OfFile(source));
    co_await UntilDone(request);
    *copied = request->Succeeded() && Files::Write(target, request->Response()->body);
    if (!*copied) Get().Error = "Load Error :" + source + "\n" + request->Exception();
}

std::string VersionUpdateUtil::FirstLoadMarker() const {
    const std::string& resources = StreamingVersionData.SourceVersion;
    return FolderOfVersions() + StreamingVersionData.AppVersion + (resources.empty() ? "0.0.0.1" : resources) + ".xml";
}

bool VersionUpdateUtil::CheckFirstLoad() const {
    return !Files::Exists(FirstLoadMarker());
}

bool VersionUpdateUtil::CompleteFirstLoad() {
    // Old markers go first, so that only the current one remains. Otherwise, reinstalling an
    // earlier version would find its old marker and not count as a first start. If a step fails,
    // `droppedDownloads` keeps its value.
    if (CheckFirstLoad() && !(ForgetFirstLoads() && Files::Write(FirstLoadMarker(), ""))) return false;
    droppedDownloads = false;
    return true;
}

// The version file has the same ending as the markers and must survive.
bool VersionUpdateUtil::ForgetFirstLoads() {
    return RemoveAll(".xml", VersionFilename);
}

void VersionUpdateUtil::RemoveOldArchives(bool keepWanted) const {
    // `RemoveAll` compares bare file names, so the folder is cut off.
    const std::string keptArchive = ArchivePath();
    RemoveAll(".zip", keepWanted ? keptArchive.substr(keptArchive.rfind('/') + 1) : "");
}

// This also removes the folder with the markers, so the next `CheckFirstLoad` returns true. The
// file at `VersionFileDebugPath` survives, because it isn't in a folder.
bool VersionUpdateUtil::CleanDevice() {
    bool clean = true;
    for (const std::string& name : Files::List(Folders::PersistentData())) {
        const std::string path = Folders::PersistentData() + "/" + name;
        if (Files::FolderExists(path)) clean &= Files::Delete(path);
    }
    return clean;
}

}  // namespace Quillory
