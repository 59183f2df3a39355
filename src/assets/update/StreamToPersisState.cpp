#include "assets/Utility.h"
#include "assets/update/ResUpdateManager.h"
#include "assets/update/StateManagerSingle.h"
#include "assets/update/VersionUpdateUtil.h"
#include "engine/files/Files.h"

namespace Quillory {

namespace {

/// Prepares the download folder. Runs when the game first starts after being installed, and after
/// `Downloads::UseInstalledFiles`.
class StreamToPersisState final : public IState {
    /// Starts to empty the download folder, which then only contains a copy of the installed version file.
    void Enter() override {
        VersionUpdateWindow& window = ResUpdateManager::Window();
        window.SetContenxWithLanguage("decompression");
        window.SetPercent(0);
        if (VersionUpdateUtil::Get().StreamingVersionData == VersionData()) return Fail("no installed version");
        // Delete the old version file first. If the program is killed after this, the next start finds no version, and
        // starts over.
        if (!Files::Delete(VersionUpdateUtil::VersionFilePersistentPath())) {
            return Fail("cannot delete the old version");
        }
        // Create the file that records which installation the downloads belong to. The old downloads still exist, but
        // as long as there is no version file, the next start doesn't use them.
        if (!VersionUpdateUtil::Get().CompleteFirstLoad()) return Fail("cannot write");
        ResUpdateManager::Current().StartCoroutine(StreamToPersis());
    }

    static void Fail(const std::string& reason) {
        VersionUpdateUtil::Get().Error = "StreamToPersisError :" + reason;
        GoTo(StateEnum::StreamToPersisErrorState);
    }

    /// Empties the download folder, and copies the installed version file to the device.
    static Routine StreamToPersis() {
        // The installed bundles aren't copied, because the game reads them from where they are.
        const std::string folder = Utility::realPersistentDataPath();
        if (Files::FolderExists(folder)) {
            // Let the screen show its message first: deleting the files can take a while.
            co_await NextFrame{};
            if (!Files::Delete(folder)) co_return Fail("cannot empty " + folder);
        }
        if (!Files::CreateFolder(folder)) co_return Fail("cannot create " + folder);

        const auto copied = std::make_shared<bool>(false);
        co_await ResUpdateManager::Current().StartCoroutine(VersionUpdateUtil::CopyStreamFile2Persist(
            VersionUpdateUtil::VersionFileStreamingPath(), VersionUpdateUtil::VersionFilePersistentPath(), copied));
        // `CopyStreamFile2Persist` has already stored the reason.
        if (!*copied) co_return GoTo(StateEnum::StreamToPersisErrorState);
        ResUpdateManager::Window().SetPercent(1);
        GoTo(StateEnum::VersionCheckState);
    }
};

REGISTER_STATE(StreamToPersisState, StreamToPersisState)

}  // namespace

}  // namespace Quillory
