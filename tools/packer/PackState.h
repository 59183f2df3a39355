#pragma once

#include "assets/BuiltBundle.h"
#include "assets/RuntimeManifest.h"

namespace Quillory {

/// State of a source file when the packer last read it. `stamp` is the result of `StampOf`, which is different after
/// each write. `sum` is a checksum, which is only different if the content has changed.
struct SeenFile {
    std::string stamp;
    std::string sum;

    FIELDS(SeenFile, stamp, sum)
};

/// A bundle that was packed in an earlier run, with the data that is needed to list it in the manifests again.
struct PackedBundle {
    /// Checksum of everything that the bundle was made from.
    std::string inputs;
    /// Result of `StampOf` for the bundle's file. If the file has changed since then, the bundle is packed again.
    std::string stamp;
    BuiltBundle built;
    std::vector<std::string> references;
    std::vector<RuntimeAtlasConfig> atlases;
    /// Other files that the bundle's converters read.
    std::vector<std::string> borrowed;
    /// Warnings for content authors. Repeated in each run, even if the bundle hasn't changed.
    std::map<std::string, std::vector<std::string>> notes;

    FIELDS(PackedBundle, inputs, stamp, built, references, atlases, borrowed, notes)
};

/// What the packer remembers from one run to the next.
struct PackState {
    std::map<std::string, SeenFile> sources;
    std::map<std::string, PackedBundle> bundles;
    /// Every file that the packer wrote, relative to the output folder.
    std::vector<std::string> written;

    FIELDS(PackState, sources, bundles, written)
};

}  // namespace Quillory
