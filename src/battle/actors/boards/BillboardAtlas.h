#pragma once

#include "battle/actors/boards/AtlasMesh.h"
#include "engine/content/FieldList.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// A billboard with a bar or an icon. Its second UV set tells the shader which slots of `BloodValueManager` to read.
class BillboardAtlas final : public Component {
public:
    std::string spriteName;
    /// The board's cell in the atlas.
    Vector2 _atlasTiling{1, 1}, _atlasOffset;

    FIELDS(BillboardAtlas, spriteName, _atlasTiling, _atlasOffset)

    /// Allocates `BloodValueManager` slots: one for the fill level if `bBlood` is true, and one for the opacity if
    /// `bAlpha` is true. All billboards of an actor share the opacity slot. They also share the fill slot if
    /// `bUseActorIndex` is true. Does nothing if this billboard has no mesh or is already initialised.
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
