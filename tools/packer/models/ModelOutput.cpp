/*
 * Puts what is made from a model into the bundle, and writes numbers and placed objects as JSON.
 * Parts get the model's path plus their own name, whereas the template takes the path of the model
 * itself.
 */
#include "ModelOutput.h"

#include <charconv>

#include "engine/animation/AnimationClip.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

std::string AddModelAsset(const Source& model, const std::string& name, std::string_view kind, std::string bytes,
                          BundleDraft& bundle) {
    const Source part{.relativePath = ModelAssetPath(model, name), .extension = model.extension};
    bundle.Add(part, kind, std::move(bytes));
    return part.relativePath;
}

std::string AddModelClip(const Source& model, const std::string& name, const Json& clip, BundleDraft& bundle) {
    // Built only for its checks, and before the clip is added: if it throws, the bundle is left
    // unchanged.
    const AnimationClip trial(clip, name);
    return AddModelAsset(model, name, AnimationClip::kAssetKind, clip.Print(), bundle);
}

void AddModelTemplate(const Source& model, const Json& root, BundleDraft& bundle) {
    bundle.Add({.relativePath = model.relativePath, .extension = ".prefab"}, ObjectTemplate::kAssetKind, root.Print());
}

Json ShortJson(float number) {
    char text[32];
    double value = 0;
    // Going through the shortest text turns 0.1f into 0.1. A direct conversion to double would
    // give 0.10000000149.
    std::from_chars(text, std::to_chars(std::begin(text), std::end(text), number).ptr, value);
    return value;
}

Json ShortJson(const Vector3& vector) {
    return Json::List{ShortJson(vector.x), ShortJson(vector.y), ShortJson(vector.z)};
}

Json::Members PlacedObject(const std::string& name, const Vector3& position, const Vector3& angles) {
    Json::Members object{{"name", name}};
    if (position != Vector3()) object.emplace_back("position", ShortJson(position));
    if (angles != Vector3()) object.emplace_back("rotation", ShortJson(angles));
    return object;
}

}  // namespace Quillory
