#pragma once

#include <string>

namespace Quillory {

/// Detects updates that keep the player from entering the game. For each part of the start-up, an update comes with a
/// small file, called a mark. When the part first runs, its mark is renamed from "new" to "begun". Once the part has
/// worked, the mark is deleted. If a mark is still "begun" at the next start, the update has locked the player out.
class UpdateTrial {
public:
    /// `Screen` is the update screen, without which no further update could be installed. `Game` is everything between
    /// the update screen and the first stage, such as the login.
    enum class Part { Screen, Game };

    /// Returns the folder that contains the marks of the installed update.
    static std::string Folder();
    /// Writes the marks of an update to `folder`, from where they are moved into place before the files of the update.
    /// `archive` and `md5` identify the update.
    static bool WriteMarks(const std::string& folder, const std::string& archive, const std::string& md5);

    static void Begin(Part part);
    static void End(Part part);
    /// Called when the player quits or pauses the game, which doesn't count as a failure. Renames "begun" marks back to
    /// "new".
    static void Suspend();
    /// Whether one of the parts was started but not completed at an earlier start of the game.
    static bool WasInterrupted();

    /// Deletes the marks of the installed update. If one of them was "begun", records the update's archive as failed.
    static void Fail();
    /// Whether this archive, or another one that updates to the same version, has failed.
    static bool HasFailed(const std::string& archive, const std::string& md5);
    /// Called when the player wants to try the failed archive again.
    static void AllowRetry();
};

}  // namespace Quillory
