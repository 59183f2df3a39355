#pragma once

#include "../Converter.h"
#include "engine/math/Quaternion.h"

namespace Quillory {

/// Returns the path of an asset that belongs to the model.
inline std::string ModelAssetPath(const Source& model, const std::string& name) {
    return model.relativePath + "/" + name;
}
/// Adds an asset that belongs to the model, and returns its path.
std::string AddModelAsset(const Source& model, const std::string& name, std::string_view kind, std::string bytes,
                          BundleDraft& bundle);
/// Adds a clip that belongs to the model. Parses it as the game would, so that the packer reports errors in it.
std::string AddModelClip(const Source& model, const std::string& name, const Json& clip, BundleDraft& bundle);
/// Adds the model's template. Its asset path is that of the model file.
void AddModelTemplate(const Source& model, const Json& root, BundleDraft& bundle);

/// Returns the shortest decimal number that converts back to the same float.
Json ShortJson(float number);
Json ShortJson(const Vector3& vector);

/// Returns a template object, to which components and children can be added. Omits default values.
Json::Members PlacedObject(const std::string& name, const Vector3& position = {}, const Vector3& angles = {});

}  // namespace Quillory
