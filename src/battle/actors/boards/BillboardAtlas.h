#pragma once

#include "battle/actors/boards/AtlasMesh.h"
#include "engine/content/FieldList.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// A billboard that shows a bar or an icon. Its fill level and opacity are stored in the arrays of `BloodValueManager`.
/// The mesh's second UV set contains the indices in these arrays.
class BillboardAtlas final : public Component {
public:
    std::string spriteName;
    /// Position and size of the bar or icon in the texture atlas.
    Vector2 _atlasTiling{1, 1}, _atlasOffset;

    FIELDS(BillboardAtlas, spriteName, _atlasTiling, _atlasOffset)

    /// Prepares the billboard for an actor. Set `bBlood` if its fill level can change, and `bAlpha` if its opacity can
    /// change. All billboards of an actor share the opacity. If `bUseActorIndex` is true, they also share the fill
    /// level. Does nothing if this billboard has no mesh or is already initialised.
    void Init(uint64_t actorIndex, bool bBlood, bool bAlpha, bool bUseActorIndex);
    void Uinit();

    /// Sets the fill level, from 0 to 1.
    void BillboardClip(float value);
    float GetBillboardVal() const;
    void BillboardSetAlpha(float value);
    float GetBillboardAlpha() const;

private:
    int32_t _selfIndex = -1, _alphaIndex = -1;
    AtlasMesh mMesh;
};

}  // namespace Quillory
