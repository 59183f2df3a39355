#pragma once

#include <atomic>
#include <string>

#include "assets/update/VersionData.h"

namespace Quillory {

/// Installs an update. It is unpacked next to the bundles in use. Once all files are complete and marked as such, they
/// are moved into place, the version file last. If the program is killed, the next start either continues moving files
/// or finds the old ones untouched. Callable from any thread, but only one call at a time.
class PendingUpdate {
public:
    /// Returns an empty folder to unpack into. Returns an empty path if an earlier update is complete but can't be
    /// moved into place.
    static std::string Begin();
    /// Declares the unpacked files complete, so that `Finish` can install them. `version` describes the new version,
    /// `archive` and `md5` are the name and the checksum of the archive. Returns false if a file can't be moved into
    /// place.
    static bool Complete(const VersionData& version, const std::string& archive, const std::string& md5);
    /// Moves a complete update into place, or deletes an incomplete one. Returns false if a file can't be moved. Old
    /// and new files are then mixed until another call succeeds or `Downloads::UseInstalledFiles` discards them.
    static bool Finish(std::atomic<float>* progress = nullptr);
    static void Discard();
};

}  // namespace Quillory
