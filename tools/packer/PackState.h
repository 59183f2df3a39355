#pragma once

#include "assets/BuiltBundle.h"
#include "assets/RuntimeManifest.h"

namespace Quillory {

/// A file as it was seen: the stamp changes with it, the sum only with its content.
struct SeenFile {
    std::string stamp;
    std::string sum;

    FIELDS(SeenFile, stamp, sum)
};

/// A bundle of the last run, with all that the manifests need of it.
struct PackedBundle {
    /// Of all that went into it.
    std::string inputs;
    /// Of the written file, so that a strange one is written anew.
    std::string stamp;
    BuiltBundle built;
    std::vector<std::string> references;
    std::vector<RuntimeAtlasConfig> atlases;
    /// The files beside its own sources that went into it.
    std::vector<std::string> borrowed;
    /// Told again in each run.
    std::map<std::string, std::vector<std::string>> notes;

    FIELDS(PackedBundle, inputs, stamp, built, references, atlases, borrowed, notes)
};

/// What the packer remembers beside its output.
struct PackState {
    std::map<std::string, SeenFile> sources;
    std::map<std::string, PackedBundle> bundles;
    /// Every file that it wrote, by its path below the folder.
    std::vector<std::string> written;

    FIELDS(PackState, sources, bundles, written)
};

}  // namespace Quillory
