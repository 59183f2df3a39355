#include "assets/update/Downloads.h"

#include "assets/Bundles.h"
#include "assets/update/PendingUpdate.h"
#include "assets/update/UpdateTrial.h"
#include "assets/update/VersionUpdateUtil.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

namespace {

/// Called when the game can't start. If an update was installed in this run, its trial may already be over (see
/// `UpdateTrial`). This puts it on trial again, because `UpdateTrial::Fail` only records updates on trial as failed.
/// Without this record, the next start would install the same update again without asking the player.
void RestartTrialOfNewUpdate() {
    const VersionUpdateUtil& update = VersionUpdateUtil::Get();
    // An archive is named after the old and the new version, such as "1.0.0.5_1.0.0.6.zip".
    const std::string newVersion = "_" + update.PersistentData.SourceVersion + ".zip";
    const bool isInstalled = !update.DlcMd5.empty() && update.DlcFileName.ends_with(newVersion);
    if (!isInstalled) return;
    const bool hasMarkers = UpdateTrial::WriteMarkers(UpdateTrial::Folder(), update.DlcFileName, update.DlcMd5);
    if (hasMarkers) UpdateTrial::Begin(UpdateTrial::Part::Game);
}

/// Loads a template from the downloaded bundle or, if the downloads are ignored, from the installed one.
const ObjectTemplate* TryToLoad(const std::string& bundle, const std::string& asset) {
    // Reads the list of bundles. Without it, no bundle can be loaded.
    const bool hasManifest = Bundles::InitVersionUpdate();
    const auto file = hasManifest ? Bundles::Load(bundle) : nullptr;
    return file ? file->LoadAsset<ObjectTemplate>(asset) : nullptr;
}

}  // namespace

bool Downloads::MustIgnore() {
    VersionUpdateUtil& update = VersionUpdateUtil::Get();
    // `UseInstalledFiles` has been called in this run.
    if (update.droppedDownloads) return true;
    const bool hasVersion = update.ReadPersistentData();
    if (!hasVersion) return true;

    // Without the installed version, it's unknown whether the downloads belong to it. Keep them.
    const std::string& installed = update.StreamingVersionData.AppVersion;
    if (installed.empty()) return false;
    if (update.PersistentData.AppVersion != installed) return true;
    // A file records which installation the downloads belong to. `CheckFirstLoad` returns true if it names another one,
    // or if an earlier run has called `UseInstalledFiles`, which deletes the file.
    return update.CheckFirstLoad();
}

void Downloads::Recover() {
    // If the last update couldn't be completed, old and new files are mixed.
    const bool isComplete = PendingUpdate::Finish();
    if (!isComplete || UpdateTrial::WasInterrupted()) UseInstalledFiles();
}

void Downloads::UseInstalledFiles() {
    Debug::Log("The game couldn't be entered with the downloaded files, so it uses the installed ones");
    VersionUpdateUtil::Get().droppedDownloads = true;
    VersionUpdateUtil::ForgetFirstLoads();
    PendingUpdate::Discard();
    UpdateTrial::Fail();
}

const ObjectTemplate* Downloads::LoadForStart(const std::string& bundle, const std::string& asset) {
    if (const ObjectTemplate* found = TryToLoad(bundle, asset)) return found;

    // If the downloads were already ignored, this was the installed file, and there is nothing else to try.
    const bool wasInstalledFile = MustIgnore();
    if (wasInstalledFile) return nullptr;

    UseInstalledFiles();
    // Also unload the downloaded bundles that couldn't be read. Otherwise, the second try would find them again,
    // instead of loading the installed bundles.
    Bundles::Unload();
    return TryToLoad(bundle, asset);
}

void Downloads::FailStart(std::string_view why) {
    const bool usesInstalledFiles = MustIgnore();
    if (!usesInstalledFiles) {
        RestartTrialOfNewUpdate();
        UseInstalledFiles();
    }
    Application::Fail(why);
}

}  // namespace Quillory
