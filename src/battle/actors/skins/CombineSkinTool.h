#pragma once

#include "battle/actors/skins/SkinAtlas.h"
#include "engine/math/Rect.h"
#include "engine/render/MeshRenderer.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Merges the parts of a character into one skinned mesh, and attaches the objects that belong to its skins. After
/// combining, the caller adds `SetTexture` to the battle's frame schedule. The game doesn't use this class: actors are
/// dressed by `ChangeSkinSystem`.
class CombineSkinTool : public Tracked {
public:
    /// Skin type, as in the table column `classify`.
    enum class SkinType : int32_t { EyeDecoration = 1, Cloth, BackDecoration, Body, HeadDecoration, Head, MaxCount };
    using Rows = std::vector<const PbProtocol::SkinInfosData*>;

    /// Whether to pack the textures of all parts into atlases. Otherwise, the model shows the texture of its last part.
    bool needCombineTexture = false;

    /// `root` must have a skinned renderer and the whole skeleton. Its child "ModelNode_LOD1" has the renderer for the
    /// low level of detail. Sorts the rows by type; if there are several of one type, the last one is worn.
    void CombineSkinnedMeshRenderer(Rows& skinDatas, SceneObject& root, int32_t playerIndex, bool isFriend);
    /// Applies the atlases when they are complete, and then removes itself from the schedule.
    void SetTexture(float frameTime);
    void Clear();

    /// Returns a skin type's area in the atlas, or the whole texture if `needCombineTexture` is false. Areas overlap.
    Rect CoordinatesOf(SkinType kind) const;

private:
    struct Part {
        SkinType kind;
        std::string path;
        const SkinnedMeshRenderer* renderer;
    };
    /// The parts for one level of detail, and the cache key of their merged mesh.
    struct Outfit {
        std::string key;
        std::vector<Part> parts;

        bool AddPart(SkinType kind, const std::string& path);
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
