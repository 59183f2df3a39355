#include "../Converter.h"
#include "engine/animation/AnimatorController.h"
#include "engine/timeline/Timeline.h"

namespace Quillory {

/// Read once, as the game will, so that a broken one stops here.
template <class T>
void ConvertAnimation(const Source& source, std::string bytes, BundleDraft& bundle) {
    ReadAsset<T>(bytes, source.path);
    if constexpr (!std::is_same_v<T, AnimationClip>) CollectPaths(ParseJson(bytes), bundle.references);
    bundle.Add(source, T::kAssetKind, std::move(bytes));
}

REGISTER_CONVERTER(AnimationClip, ".anim", Home::Folder, ConvertAnimation<AnimationClip>)
REGISTER_CONVERTER(AnimatorController, ".controller", Home::Own, ConvertAnimation<AnimatorController>)
REGISTER_CONVERTER(Timeline, ".timeline", Home::Own, ConvertAnimation<Timeline>)

}  // namespace Quillory
