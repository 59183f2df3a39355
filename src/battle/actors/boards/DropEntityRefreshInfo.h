#pragma once

#include "battle/actors/boards/AtlasMesh.h"
#include "battle/actors/boards/PlayerInfoRotation.h"

namespace Quillory {

/// A circular countdown that shows when the next item drops, or the background of such a countdown. The angle of the
/// countdown is stored in an array of `DropEntityRefreshManager`. The mesh's second UV set contains the index in this
/// array.
class DropEntityRefreshAtlas final : public Component {
public:
    std::string spriteName;
    /// Position and size of the image in the texture atlas.
    Vector2 _atlasTiling{1, 1}, _atlasOffset;

    FIELDS(DropEntityRefreshAtlas, spriteName, _atlasTiling, _atlasOffset)

    /// Duration of the countdown in milliseconds.
    float refreshTime = 0;

    /// Sets `refreshTime`, and reserves an array index in `DropEntityRefreshManager`, unless this object has no mesh or
    /// already has an index.
    void Init(float waitTime, bool isBg);
    void Uinit();
    bool HasSlot() const { return _selfIndex != -1; }
    /// Sets the elapsed part of the countdown, from 0 to 360 degrees.
    void BillboardClip(float angle);

private:
    int32_t _selfIndex = -1;
    AtlasMesh mMesh;
};

/// Marker above a position at which items drop. Shows the time until the next drop. While the marker is in its pool, it
/// keeps its array index in `DropEntityRefreshManager`.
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
