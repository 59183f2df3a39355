/*
 * Specializes `AssetReader` for the two template classes, giving each its kind and a `Make` that
 * returns null if parsing yields no template.
 */
#pragma once

#include "assets/bundle/AssetObject.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

template <>
struct AssetReader<ObjectTemplate> {
    static constexpr std::string_view kKind = "template";
    static std::shared_ptr<AssetObject> Make(const AssetSource& source);
};

template <>
struct AssetReader<SceneTemplate> {
    static constexpr std::string_view kKind = "scene";
    static std::shared_ptr<AssetObject> Make(const AssetSource& source);
};

}  // namespace Quillory
