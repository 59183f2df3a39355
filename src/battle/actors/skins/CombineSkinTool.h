#pragma once

#include "battle/actors/skins/SkinAtlas.h"
#include "engine/math/Rect.h"
#include "engine/render/MeshRenderer.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Merges the parts of a character into one skinned mesh, and attaches the objects that belong to its skins.
/// Afterwards, the caller must add `SetTexture` to the battle's `GameCoreSchedule`. The game doesn't use this class:
/// `ChangeSkinSystem` creates the actors' bodies.
class CombineSkinTool : public Tracked {
public:
    /// Skin type, as in the table column `classify`.
    enum class SkinType : int32_t { EyeDecoration = 1, Cloth, BackDecoration, Body, HeadDecoration, Head, MaxCount };
    using Rows = std::vector<const PbProtocol::SkinInfosData*>;

    /// Whether to pack the textures of all parts into atlases. Otherwise, the model shows the texture of its last part.
    bool needCombineTexture = false;

    /// `root` must have a skinned renderer and the whole skeleton. Its child "ModelNode_LOD1" must have the renderer
    /// for the low level of detail. Sorts `skinDatas` by type. If several rows have the same type, only the model of
    /// the last one is used.
    void CombineSkinnedMeshRenderer(Rows& skinDatas, SceneObject& root, int32_t playerIndex, bool isFriend);
    /// Called in each frame. Once the texture atlases are complete, applies them to the character, and removes itself
    /// from the schedule.
    void SetTexture(float frameTime);
    void Clear();

    /// Returns the area of the texture atlas that belongs to the skin type. Areas may overlap. Returns the whole
    /// texture if `needCombineTexture` is false.
    Rect CoordinatesOf(SkinType kind) const;

private:
    struct Part {
        SkinType kind;
        std::string path;
        const SkinnedMeshRenderer* renderer;
    };
    /// All parts of a character for one level of detail. `key` identifies their merged mesh in the cache.
    struct Outfit {
        std::string key;
        std::vector<Part> parts;

        bool AddPart(SkinType kind, const std::string& path);
    };
    class Skeleton;

    void Dress(SkinnedMeshRenderer& target, const Outfit& outfit, const Skeleton& skeleton) const;
    /// Returns the texture coordinates of all parts. In an atlas, the texture of each part only fills the area that
    /// belongs to its type. Without an atlas, this area is the whole texture, so the coordinates don't change.
    std::vector<Vector2> PlaceInAtlas(const Outfit& outfit) const;
    static void SetMaterial(SkinnedMeshRenderer& target, const Outfit& outfit);
    static void SetBlendShape(Mesh& merged, const Outfit& outfit);
    bool CombineTexture(const Outfit& outfit, SkinAtlas& atlas, PropertyId map) const;

    Ref<SkinnedMeshRenderer> targetSkinnedMeshRenderer;
    SkinAtlas mBaseAtlas{1024, 512}, mMaskAtlas{256, 128};
};

}  // namespace Quillory
