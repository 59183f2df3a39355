#include "assets/Utility.h"
#include "assets/update/ResUpdateManager.h"
#include "assets/update/StateManagerSingle.h"
#include "assets/update/VersionUpdateUtil.h"
#include "engine/files/Files.h"

namespace Quillory {

namespace {

/// The first start of an installation: an empty folder for downloads, and the installed version as that of the device.
class StreamToPersisState final : public IState {
    void Enter() override {
        VersionUpdateUtil& update = VersionUpdateUtil::Get();
        VersionUpdateWindow& window = *ResUpdateManager::Current().versionUpdateWindow;
        window.SetContenxWithLanguage("decompression");
        window.SetPercent(0);
        if (!update.CompleteFirstLoad()) return Fail("StreamToPersisError :cannot write");
        ResUpdateManager::Current().StartCoroutine(StreamToPersis());
    }

    static void Fail(const std::string& error) {
        VersionUpdateUtil::Get().Error = error;
        StateManagerSingle::Instance().TransitToState(StateEnum::StreamToPersisErrorState);
    }

    static Routine StreamToPersis() {
        const std::string folder = Utility::realPersistentDataPath();
        if (Files::FolderExists(folder)) {
            co_await NextFrame{};
            Files::Delete(folder);
        }
        Files::CreateFolder(folder);
        const auto copied = std::make_shared<bool>(false);
        co_await ResUpdateManager::Current().StartCoroutine(VersionUpdateUtil::CopyStreamFile2Persist(
            VersionUpdateUtil::VersionFileStreamingPath(), VersionUpdateUtil::VersionFilePersistentPath(), copied));
        if (!*copied) {
            Fail(VersionUpdateUtil::Get().Error);
            co_return;
        }
        ResUpdateManager::Current().versionUpdateWindow->SetPercent(1);
        StateManagerSingle::Instance().TransitToState(StateEnum::VersionCheckState);
    }
};

REGISTER_STATE(StreamToPersisState, StreamToPersisState)

}  // namespace

}  // namespace Quillory
