#pragma once

#include "engine/files/Files.h"
#include "engine/render/materials/Shader.h"

namespace Quillory {

/// Lets a test without bundles draw with shaders of the sample.
inline void UseSampleShaders(std::initializer_list<std::string> names) {
    for (const std::string& name : names) {
        const std::string path = "Shader/" + name;
        AssetPaths::Put(path, std::make_shared<Shader>(name, Files::Read("content/" + path + ".shader").value()));
    }
}

}  // namespace Quillory
