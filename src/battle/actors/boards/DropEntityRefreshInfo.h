#pragma once

#include "battle/actors/boards/AtlasMesh.h"
#include "battle/actors/boards/PlayerInfoRotation.h"

namespace Quillory {

/// A pie in the scene, or its background. Its second UV set names its slot of `DropEntityRefreshManager`.
class DropEntityRefreshAtlas final : public Component {
public:
    std::string spriteName;
    /// The pie's cell in the atlas.
    Vector2 _atlasTiling{1, 1}, _atlasOffset;

    FIELDS(DropEntityRefreshAtlas, spriteName, _atlasTiling, _atlasOffset)

    /// Milliseconds of the wait that the pie shows.
    float refreshTime = 0;

    /// Takes a slot, unless the pie has one already or no mesh.
    void Init(float waitTime, bool isBg);
    void Uinit();
    bool HasSlot() const { return _selfIndex != -1; }
    /// Sets the angle of the pie, from 0 to 360 degrees.
    void BillboardClip(float angle);

private:
    int32_t _selfIndex = -1;
    AtlasMesh mMesh;
};

/// The marker over a drop point that waits for its next drop. In its pool it keeps its slots.
class DropEntityRefreshInfo final : public Component {
public:
    Ref<PlayerInfoRotation> playerInfo;
    Ref<DropEntityRefreshAtlas> dropEntityRefreshAtlas, dropEntityBgAtlas;

    FIELDS(DropEntityRefreshInfo, playerInfo, dropEntityRefreshAtlas, dropEntityBgAtlas)

    void Init(float refreshTime);
    void Uinit();

protected:
    void Start() override;
    void OnDestroy() override;
};

}  // namespace Quillory
