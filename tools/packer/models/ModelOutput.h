#pragma once

#include "../Converter.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

/// Below the path of the model's file.
inline std::string ModelAssetPath(const Source& model, const std::string& name) {
    return model.relativePath + "/" + name;
}
/// Gives the asset's path.
std::string AddModelAsset(const Source& model, const std::string& name, std::string_view kind, std::string bytes,
                          BundleDraft& bundle);
/// Reads the clip once, as the game will.
std::string AddModelClip(const Source& model, const std::string& name, const Json& clip, BundleDraft& bundle);
/// The template has the path of the file itself.
void AddModelTemplate(const Source& model, const Json& root, BundleDraft& bundle);

/// With no more digits than tell the float apart.
Json ShortJson(float number);
Json ShortJson(const Vector3& vector);

/// An object of a template, to which components and children can be added. What has its default is left out.
Json::Members PlacedObject(const std::string& name, const Vector3& position = {}, const Vector3& angles = {});

}  // namespace Quillory
