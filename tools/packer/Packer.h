#pragma once

#include <string>
#include <vector>

namespace Quillory {

/// Arguments of `Pack`.
struct PackOptions {
    /// The content folders. Files in a later folder replace those in an earlier one.
    std::vector<std::string> content;
    /// The folder of the installed game's data. The packer changes and deletes only files that it wrote itself.
    std::string target;
    /// Whether to create bundles for an update archive. Their files are named after the bundles
    /// ("assets/res/sound.vessand") and aren't grouped into packs, because the game looks for such files before it
    /// searches the installed packs.
    bool isUpdate = false;
};

struct PackReport {
    int bundles = 0;
    /// Number of bundles that were packed again because something had changed.
    int changed = 0;
    /// Warnings for content authors, one line each.
    std::vector<std::string> notes;
};

/// Packs the content into bundles, and writes the manifests and all other files. The same content always produces the
/// same bytes. Bundles whose sources haven't changed are left as they are. Throws `Error`, with a line for each invalid
/// file.
PackReport Pack(const PackOptions& options);

}  // namespace Quillory
