#pragma once

#include "engine/files/Files.h"
#include "engine/render/materials/Shader.h"

namespace Quillory {

/// Loads shaders from the sample game's source files, for tests without bundles.
inline void UseSampleShaders(std::initializer_list<std::string> names) {
    for (const std::string& name : names) {
        const std::string path = "Shader/" + name;
        AssetPaths::Put(path, std::make_shared<Shader>(name, Files::Read("content/" + path + ".shader").value()));
    }
}

}  // namespace Quillory
