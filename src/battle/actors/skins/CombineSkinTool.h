#pragma once

#include "battle/actors/skins/SkinAtlas.h"
#include "engine/math/Rect.h"
#include "engine/render/MeshRenderer.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Merges the parts of one character into one skinned mesh, and hangs on what its skins bring along. Its user puts
/// `SetTexture` on the battle's frame schedule right after the combining. Nothing in the game uses it: the
/// `ChangeSkinSystem` dresses actors.
class CombineSkinTool : public Tracked {
public:
    /// The kind of a skin, a row's `classify`.
    enum class SkinType : int32_t { EyeDecoration = 1, Cloth, BackDecoration, Body, HeadDecoration, Head, MaxCount };
    using Rows = std::vector<const PbProtocol::SkinInfosData*>;

    /// Packs the parts' textures into atlases. Without it the model shows the texture of its last part.
    bool needCombineTexture = false;

    /// `root` carries the skinned renderer and the whole skeleton, its child "ModelNode_LOD1" the coarse renderer.
    /// Sorts the rows by kind; of two of a kind the later one is worn.
    void CombineSkinnedMeshRenderer(Rows& skinDatas, SceneObject& root, int32_t playerIndex, bool isFriend);
    /// Hands over the atlases when they are done, and then takes itself off the schedule.
    void SetTexture(float frameTime);
    void Clear();

    /// Where a kind lies in the atlas; all of it while there is none. The rectangles overlap.
    Rect CoordinatesOf(SkinType kind) const;

private:
    struct Part {
        SkinType kind;
        std::string path;
        const SkinnedMeshRenderer* renderer;
    };
    /// The parts of one level of detail, and the name of their merged mesh.
    struct Outfit {
        std::string key;
        std::vector<Part> parts;

        bool Wear(SkinType kind, const std::string& path);
    };
    class Skeleton;

    void Dress(SkinnedMeshRenderer& target, const Outfit& outfit, const Skeleton& skeleton) const;
    static void SetMaterial(SkinnedMeshRenderer& target, const Outfit& outfit);
    static void SetBlendShape(Mesh& merged, const Outfit& outfit);
    bool CombineTexture(const Outfit& outfit, SkinAtlas& atlas, PropertyId map) const;

    Ref<SkinnedMeshRenderer> targetSkinnedMeshRenderer;
    SkinAtlas mBaseAtlas{1024, 512}, mMaskAtlas{256, 128};
};

}  // namespace Quillory
