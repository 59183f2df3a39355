#pragma once

#include "assets/BuiltBundle.h"
#include "assets/RuntimeManifest.h"

namespace Quillory {

/// A file when it was last read. The stamp changes whenever the file is written, the checksum only if its content does.
struct SeenFile {
    std::string stamp;
    std::string sum;

    FIELDS(SeenFile, stamp, sum)
};

/// A bundle of the last run, with everything that the manifests need.
struct PackedBundle {
    /// Checksum of everything that the bundle was made from.
    std::string inputs;
    /// Stamp of the written file. If it no longer matches, the bundle is written again.
    std::string stamp;
    BuiltBundle built;
    std::vector<std::string> references;
    std::vector<RuntimeAtlasConfig> atlases;
    /// The files that its converters read in addition to its own sources.
    std::vector<std::string> borrowed;
    /// Warnings, which are repeated in each run.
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
