#include "battle/actors/boards/DropEntityRefreshInfo.h"

#include "battle/actors/boards/DropEntityRefreshManager.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void DropEntityRefreshAtlas::Init(float waitTime, bool isBg) {
    using Countdowns = DropEntityRefreshManager;
    refreshTime = waitTime;
    if (HasSlot() || !mMesh.CacheUV(*this)) return;

    // The shader shows a sector of the image, whose angle it reads from an array. Each countdown has its own index in
    // this array. All backgrounds share one.
    _selfIndex = isBg ? Countdowns::DEFAULT_DROPENTITYVALUE_INDEX : Countdowns::GetDropEntityValidIndex();
    // Store the index in the mesh, where the shader finds it. The shader ignores the second number.
    mMesh.Map(_atlasTiling, _atlasOffset, {static_cast<float>(_selfIndex), 1});

    // The tip of the sector is at the centre of the image.
    const Vector2 centre = mMesh.Middle();
    Countdowns::SetMidValue(_selfIndex, centre.x, centre.y);
}

void DropEntityRefreshAtlas::Uinit() {
    if (HasSlot()) mMesh.Restore();
    DropEntityRefreshManager::RecoverIndex(std::exchange(_selfIndex, -1));
    refreshTime = 0;
}

void DropEntityRefreshAtlas::BillboardClip(float angle) {
    DropEntityRefreshManager::SetValue(_selfIndex, angle);
}

void DropEntityRefreshInfo::Init(float refreshTime) {
    if (playerInfo) playerInfo->Init();
    if (dropEntityRefreshAtlas) dropEntityRefreshAtlas->Init(refreshTime, false);
    if (dropEntityBgAtlas) dropEntityBgAtlas->Init(0, true);
}

void DropEntityRefreshInfo::Uinit() {
    if (playerInfo) playerInfo->Uinit();
}

void DropEntityRefreshInfo::Start() {
    if (dropEntityRefreshAtlas && !dropEntityRefreshAtlas->HasSlot()) dropEntityRefreshAtlas->Init(0, false);
    if (dropEntityBgAtlas && !dropEntityBgAtlas->HasSlot()) dropEntityBgAtlas->Init(0, true);
}

void DropEntityRefreshInfo::OnDestroy() {
    if (dropEntityRefreshAtlas) dropEntityRefreshAtlas->Uinit();
    if (dropEntityBgAtlas) dropEntityBgAtlas->Uinit();
}

REGISTER_COMPONENT(DropEntityRefreshAtlas)
REGISTER_COMPONENT(DropEntityRefreshInfo)

}  // namespace Quillory
