#pragma once

#include <atomic>
#include <string>

#include "assets/update/VersionData.h"

namespace Quillory {

/// An update on its way in. It is unpacked beside the bundles in use; once it is whole and marked so, its files move
/// into place, the version file last. Whenever the program is killed, the next start either goes on with the moves or
/// still has the old files untouched. May run on any thread, one call at a time.
class PendingUpdate {
public:
    /// The folder to unpack into, cleared. Empty when an earlier update is complete but cannot be put in place.
    static std::string Begin();
    /// Marks the update as complete: everything is there, and belongs to this version, which the archive brought.
    /// False, and nothing changed, when a file could not take its place.
    static bool Complete(const VersionData& version, const std::string& archive, const std::string& md5);
    /// Moves a complete update into place and removes an incomplete one. False when a file cannot be moved: the files
    /// in use are a mixture then, until another call succeeds or `Downloads::Drop` forgets them.
    static bool Finish(std::atomic<float>* progress = nullptr);
    static void Discard();
};

}  // namespace Quillory
