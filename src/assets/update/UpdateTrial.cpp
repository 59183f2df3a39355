#include "assets/update/UpdateTrial.h"

#include <filesystem>

#include "assets/update/VersionUpdateUtil.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"

namespace Quillory {

namespace {

constexpr UpdateTrial::Part kParts[] = {UpdateTrial::Part::Screen, UpdateTrial::Part::Game};

std::string NewMarkerName(UpdateTrial::Part part) {
    return part == UpdateTrial::Part::Screen ? "/Screen.new" : "/Game.new";
}
std::string BegunMarker(UpdateTrial::Part part) {
    return UpdateTrial::Folder() + (part == UpdateTrial::Part::Screen ? "/Screen.begun" : "/Game.begun");
}
/// Path of the file that stores the name and the checksum of the archive that failed, separated by a colon.
std::string FailedArchive() {
    return Folders::PersistentData() + "/" + VersionUpdateUtil::VersionFolder() + "/FailedUpdate.txt";
}

/// Renames a file, if it exists. Unlike writing a file, this also works on a full disk.
void Rename(const std::string& from, const std::string& to) {
    std::error_code failure;
    if (Files::Exists(from)) std::filesystem::rename(from, to, failure);
}

}  // namespace

std::string UpdateTrial::Folder() {
    return Folders::PersistentData() + "/" + VersionUpdateUtil::VersionFolder() + "/Trial";
}

bool UpdateTrial::WriteMarkers(const std::string& folder, const std::string& archive, const std::string& md5) {
    return std::ranges::all_of(
        kParts, [&](Part part) { return Files::Write(folder + NewMarkerName(part), archive + ":" + md5); });
}

void UpdateTrial::Begin(Part part) {
    Rename(Folder() + NewMarkerName(part), BegunMarker(part));
}

void UpdateTrial::End(Part part) {
    if (Files::Exists(BegunMarker(part))) Files::Delete(BegunMarker(part));
}

void UpdateTrial::Suspend() {
    for (const Part part : kParts) {
        // If another update was installed in this run, its ".new" file already exists. Don't overwrite that file.
        if (Files::Exists(Folder() + NewMarkerName(part))) End(part);
        else Rename(BegunMarker(part), Folder() + NewMarkerName(part));
    }
}

bool UpdateTrial::WasInterrupted() {
    return std::ranges::any_of(kParts, [](Part part) { return Files::Exists(BegunMarker(part)); });
}

void UpdateTrial::Fail() {
    for (const Part part : kParts) Rename(BegunMarker(part), FailedArchive());
    Files::Delete(Folder());
}

bool UpdateTrial::HasFailed(const std::string& archive, const std::string& md5) {
    const std::string failed = Files::Read(FailedArchive()).value_or("");
    const std::string name = failed.substr(0, failed.find(':'));
    if (name == archive) return failed == archive + ":" + md5;
    // Archives are named after the old and the new version, such as "1.0.0.5_1.0.0.6.zip". If the new version has
    // failed, archives that update other versions to it count as failed, too.
    const auto target = [](const std::string& text) { return text.substr(text.rfind('_') + 1); };
    return !name.empty() && target(name) == target(archive);
}

void UpdateTrial::AllowRetry() {
    Files::Delete(FailedArchive());
}

}  // namespace Quillory
