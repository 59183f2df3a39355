#include "assets/update/Downloads.h"

#include "assets/Bundles.h"
#include "assets/update/PendingUpdate.h"
#include "assets/update/UpdateTrial.h"
#include "assets/update/VersionUpdateUtil.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

bool Downloads::MustIgnore() {
    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    if (update.droppedDownloads || !update.ReadPersistentData()) return true;
    const std::string& installed = update.StreamingVersionData.AppVersion;
    return !installed.empty() && (update.PersistentData.AppVersion != installed || update.CheckFirstLoad());
}

void Downloads::Recover() {
    if (!PendingUpdate::Finish() || UpdateTrial::WasInterrupted()) Drop();
}

void Downloads::Drop() {
    Debug::Log("The game couldn't be entered with the downloaded files, so it uses the installed ones");
    VersionUpdateUtil::Get().droppedDownloads = true;
    VersionUpdateUtil::ForgetFirstLoads();
    PendingUpdate::Discard();
    UpdateTrial::Fail();
}

const ObjectTemplate* Downloads::LoadForStart(const std::string& bundle, const std::string& asset) {
    for (;;) {
        const auto file = Bundles::InitVersionUpdate() ? Bundles::Load(bundle) : nullptr;
        const auto* found = file ? file->LoadAsset<ObjectTemplate>(asset) : nullptr;
        if (found || MustIgnore()) return found;
        Drop();
        // Also unload the downloaded bundles that couldn't be read. Otherwise, the next pass would find them again,
        // instead of loading the installed bundles.
        Bundles::Unload();
    }
}

void Downloads::FailStart(std::string_view why) {
    if (!MustIgnore()) {
        const VersionUpdateUtil& update = VersionUpdateUtil::Get();
        // `Drop` only records an update as failed if it finds a ".begun" marker file (see `UpdateTrial`). If the update
        // was installed in this run, that file may already be deleted, so create it again. Otherwise, the next start
        // would install the same update without asking.
        if (!update.DlcMd5.empty() &&
            update.DlcFileName.ends_with("_" + update.PersistentData.SourceVersion + ".zip") &&
            UpdateTrial::WriteMarkers(UpdateTrial::Folder(), update.DlcFileName, update.DlcMd5)) {
            UpdateTrial::Begin(UpdateTrial::Part::Game);
        }
        Drop();
    }
    Application::Fail(why);
}

}  // namespace Quillory
