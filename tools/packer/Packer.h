#pragma once

#include <string>
#include <vector>

namespace Quillory {

/// Arguments of `Pack`.
struct PackOrder {
    /// The content folders. Files in a later folder replace those in an earlier one.
    std::vector<std::string> content;
    /// The game's folder of installed data. The packer changes and removes only files that it wrote itself.
    std::string target;
    /// Whether to create the bundles for the archive of an update. These have their full names and aren't grouped into
    /// packs: the game looks for them before it looks into the installed packs.
    bool isUpdate = false;
};

struct PackReport {
    int bundles = 0;
    /// Number of bundles that were written because something had changed.
    int changed = 0;
    /// Warnings for the authors of the content, one line each.
    std::vector<std::string> notes;
};

/// Packs content into bundles, and writes their manifests and the plain files. The same content always results in the
/// same bytes. Bundles whose sources haven't changed are left alone. Throws `Error`, with a line for each invalid file.
PackReport Pack(const PackOrder& order);

}  // namespace Quillory
