/*
 * Packs animation assets. Clips, controllers and timelines are parsed once as a check and then
 * stored as they were. A mesh animation is baked instead: its model is instantiated, its clips are
 * loaded through the bundle's content loader, and the result replaces the JSON.
 */
#include "../ContentLoader.h"
#include "../Converter.h"
#include "engine/animation/AnimatorController.h"
#include "engine/animation/MeshAnimation.h"
#include "engine/animation/StrictRead.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/MeshRenderer.h"
#include "engine/timeline/Timeline.h"

namespace Quillory {

/// Parses the file as the game would, so that the packer reports errors in it.
template <class T>
void ConvertAnimation(const Source& source, std::string bytes, BundleDraft& bundle) {
    // Both parsing steps need the text, so they must come before it is moved into the bundle.
    ReadAsset<T>(bytes, source.path);
    if constexpr (!std::is_same_v<T, AnimationClip>) CollectPaths(ParseJson(bytes), bundle.references);
    bundle.Add(source, T::kAssetKind, std::move(bytes));
}

struct MeshAnimationFile {
    std::string model;
    // Baked frames for each second of a clip; 15 if the file leaves it out.
    float framesASecond = 15;
    Json clips;

    FIELDS(MeshAnimationFile, model, framesASecond, clips)
};

void ConvertMeshAnimation(const Source& source, std::string bytes, BundleDraft& bundle) {
    const auto file = ReadStrictly<MeshAnimationFile>(ParseJson(bytes), "file");
    ContentLoader& content = *bundle.loader;
    std::vector<MeshAnimation::NamedClip> clips;
    // A clip is either a path or written in place: "Run1": "Anim/Run" loads that asset, while an
    // object is parsed here as a clip named Run1.
    for (const auto& [name, clip] : MembersOf(file.clips, "clips")) {
        clips.push_back({name, clip.Text() ? content.Load<AnimationClip>(*clip.Text())
                                           : std::make_shared<AnimationClip>(clip, name)});
    }

    // Create the model as a child of an inactive object, so that none of its components start.
    const auto destroy = [](SceneObject* object) { object->DestroyImmediate(); };
    // The deleter destroys the bench together with the model below it, also when loading or baking
    // throws.
    const std::unique_ptr<SceneObject, decltype(destroy)> bench(&SceneObject::Create("Bench"));
    bench->SetActive(false);
    SceneObject& model = content.Load<ObjectTemplate>(file.model)->Instantiate(&bench->GetTransform());
    for (SkinnedMeshRenderer* renderer : model.GetComponentsInChildren<SkinnedMeshRenderer>(true)) {
        renderer->mesh = content.Load<Mesh>(renderer->mesh.Path());
    }
    bundle.Add(source, MeshAnimation::kAssetKind, MeshAnimation::Bake(model, clips, file.framesASecond));
}

REGISTER_CONVERTER(MeshAnimation, ".meshanim", TargetBundle::Own, ConvertMeshAnimation)
REGISTER_CONVERTER(AnimationClip, ".anim", TargetBundle::Folder, ConvertAnimation<AnimationClip>)
REGISTER_CONVERTER(AnimatorController, ".controller", TargetBundle::Own, ConvertAnimation<AnimatorController>)
REGISTER_CONVERTER(Timeline, ".timeline", TargetBundle::Own, ConvertAnimation<Timeline>)

}  // namespace Quillory
