#pragma once

#include "battle/actors/boards/AtlasMesh.h"
#include "engine/content/FieldList.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// A bar or icon in the scene. Its second UV set names its two slots of `BloodValueManager`.
class BillboardAtlas final : public Component {
public:
    std::string spriteName;
    /// The board's cell in the atlas.
    Vector2 _atlasTiling{1, 1}, _atlasOffset;

    FIELDS(BillboardAtlas, spriteName, _atlasTiling, _atlasOffset)

    /// Takes a slot for the fill and one for the opacity, as asked. The actor's boards share the second, and on request
    /// the first. Nothing happens without a mesh, and until `Uinit`.
    void Init(uint64_t actorIndex, bool bBlood, bool bAlpha, bool bUseActorIndex);
    void Uinit();

    /// Sets the filled part, 0 to 1.
    void BillboardClip(float value);
    float GetBillboardVal() const;
    void BillboardSetAlpha(float value);
    float GetBillboardAlpha() const;

private:
    int32_t _selfIndex = -1, _alphaIndex = -1;
    AtlasMesh mMesh;
};

}  // namespace Quillory
