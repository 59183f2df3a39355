#pragma once

#include "battle/actors/boards/AtlasMesh.h"
#include "battle/actors/boards/PlayerInfoRotation.h"

namespace Quillory {

/// A circular countdown above a drop point, or the countdown's background. The second UV set tells the shader which
/// slot of `DropEntityRefreshManager` to read.
class DropEntityRefreshAtlas final : public Component {
public:
    std::string spriteName;
    /// The countdown's cell in the atlas.
    Vector2 _atlasTiling{1, 1}, _atlasOffset;

    FIELDS(DropEntityRefreshAtlas, spriteName, _atlasTiling, _atlasOffset)

    /// Duration of the countdown in milliseconds.
    float refreshTime = 0;

    /// Allocates a slot. Does nothing if the countdown has no mesh, or already has a slot.
    void Init(float waitTime, bool isBg);
    void Uinit();
    bool HasSlot() const { return _selfIndex != -1; }
    /// Sets the elapsed part of the countdown, from 0 to 360 degrees.
    void BillboardClip(float angle);

private:
    int32_t _selfIndex = -1;
    AtlasMesh mMesh;
};

/// Marker above a drop point that shows the time until the next drop. Keeps its slots while it is in the pool.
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
