#pragma once

#include <string>

namespace Quillory {

/// Detects updates that keep the player from entering the game. Each update comes with a mark, a small file, for each
/// part of the start-up. When the part first runs, its mark is renamed from "new" to "begun". Once the part has worked,
/// the mark is deleted. If a mark is still "begun" at the next start, the update has locked the player out.
class UpdateTrial {
public:
    /// `Screen` is the update screen, without which no further update could be installed. `Game` is everything from
    /// there to the first stage.
    enum class Part { Screen, Game };

    /// The folder that contains the marks.
    static std::string Folder();
    /// Writes the marks for the update from this archive to `folder`. They are moved into place before the update's
    /// files.
    static bool WriteMarks(const std::string& folder, const std::string& archive, const std::string& md5);

    static void Begin(Part part);
    static void End(Part part);
    /// Called when the player quits or pauses the game, which doesn't count as a failure. Renames "begun" marks back to
    /// "new".
    static void Rest();
    /// Whether an earlier start didn't complete a part.
    static bool WasInterrupted();

    /// Deletes the marks. If one was "begun", records the update's archive as failed.
    static void Fail();
    /// Whether this archive, or another one that updates to the same version, has failed.
    static bool HasFailed(const std::string& archive, const std::string& md5);
    /// Called when the player wants to try the failed archive again.
    static void AllowRetry();
};

}  // namespace Quillory
