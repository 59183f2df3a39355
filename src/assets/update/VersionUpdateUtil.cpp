#include "assets/update/VersionUpdateUtil.h"

#include "assets/Utility.h"
#include "core/settings/Settings.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "platform/http/WebRequest.h"

namespace Quillory {

VersionUpdateUtil& VersionUpdateUtil::Get() {
    return Runtime::State<VersionUpdateUtil>();
}

std::string VersionUpdateUtil::VersionFolder() {
    return "Version/" + Utility::GetPlatformName();
}

std::string VersionUpdateUtil::VersionFilePersistentPath() {
    return Folders::PersistentData() + "/" + VersionFolder() + "/" + VersionFilename;
}

std::string VersionUpdateUtil::VersionFileStreamingPath() {
    return Folders::StreamingAssets() + "/" + VersionFolder() + "/" + VersionFilename;
}

std::string VersionUpdateUtil::VersionFileDebugPath() {
    return Folders::PersistentData() + "/" + VersionFilename;
}

std::string VersionUpdateUtil::SourceUrl(const VersionData& data) {
    std::string url = Settings::Get("update-server");
    if (url.empty()) return data.SourceUrl;
    if (!url.ends_with('/')) url += '/';
    return url;
}

bool VersionUpdateUtil::ReadPersistentData() {
    return PersistentData.Read(Files::Read(VersionFilePersistentPath()).value_or(""));
}

bool VersionUpdateUtil::WriteVersionData(const VersionData& data, const std::string& path) {
    return Files::Write(path, data.Print());
}

Routine VersionUpdateUtil::ReadStreamingVersion() {
    const auto request = WebRequest::Send(std::make_shared<WebRequest>(VersionFileStreamingPath()));
    co_await UntilDone(request);
    if (!request->Succeeded()) {
        Debug::LogError("{0}: {1}", request->url, request->Exception());
    } else if (!request->Response()->body.empty()) {
        Get().StreamingVersionData.Read(request->Response()->body);
    }
}

Routine VersionUpdateUtil::CopyStreamFile2Persist(std::string source, std::string target, std::shared_ptr<bool> copied) {
    const auto request = WebRequest::Send(std::make_shared<WebRequest>(source));
    co_await UntilDone(request);
    *copied = request->Succeeded() && Files::Write(target, request->Response()->body);
    if (!*copied) Get().Error = "Load Error :" + source + "\n" + request->Exception();
}

std::string VersionUpdateUtil::FirstLoadMarker() const {
    const std::string& resources = StreamingVersionData.SourceVersion;
    return Folders::PersistentData() + "/" + VersionFolder() + "/" + StreamingVersionData.AppVersion +
           (resources.empty() ? "0.0.0.1" : resources) + ".xml";
}

bool VersionUpdateUtil::CheckFirstLoad() const {
    return !Files::Exists(FirstLoadMarker());
}

bool VersionUpdateUtil::CompleteFirstLoad() const {
    return !CheckFirstLoad() || Files::Write(FirstLoadMarker(), "");
}

}  // namespace Quillory
