#pragma once

#include <string>
#include <vector>

namespace Quillory {

/// What to pack, and where to.
struct PackOrder {
    /// Files of a later folder stand in for those of an earlier one.
    std::vector<std::string> content;
    /// Becomes the program's folder of installed data. The packer owns what it wrote there, and nothing else.
    std::string target;
    /// For the archive of an update: every bundle under its full name, none in a pack. The device looks there first.
    bool isUpdate = false;
};

struct PackReport {
    int bundles = 0;
    /// Written anew; the others had not changed.
    int changed = 0;
    /// What the maker of the content may not have meant, a line each.
    std::vector<std::string> notes;
};

/// Turns content into bundles, their manifests and the plain files around them. The same content gives the same bytes;
/// a bundle whose sources are as they were stays as it is. Throws `Error`, with a line for each broken file.
PackReport Pack(const PackOrder& order);

}  // namespace Quillory
