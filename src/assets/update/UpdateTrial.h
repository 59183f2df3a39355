#pragma once

#include <string>

namespace Quillory {

/// Detects updates that keep the player from entering the game. Each update comes with a mark for each part of the
/// start. The first start that reaches the part begins its mark, and ends it once the part has worked. If the next
/// start finds a mark that was begun but not ended, the update has locked the player out.
class UpdateTrial {
public:
    /// `Screen` is the update screen, which the next update needs; `Game` is everything from there to the first stage.
    enum class Part { Screen, Game };

    /// The folder that contains the marks.
    static std::string Folder();
    /// Writes the marks for the update from this archive to `folder`. They are moved into place before the update's
    /// files.
    static bool WriteMarks(const std::string& folder, const std::string& archive, const std::string& md5);

    static void Begin(Part part);
    static void End(Part part);
    /// Called when the player quits or pauses the game, which doesn't count as a failure. Resets the marks that were
    /// begun, so that the next start begins them again.
    static void Rest();
    /// Whether an earlier start didn't complete a part.
    static bool WasInterrupted();

    /// Deletes the marks, but remembers the archive if a mark was begun.
    static void Fail();
    /// Whether this archive, or another one that updates to the same version, has failed.
    static bool HasFailed(const std::string& archive, const std::string& md5);
    /// Called when the player wants to try the failed archive again.
    static void AllowRetry();
};

}  // namespace Quillory
