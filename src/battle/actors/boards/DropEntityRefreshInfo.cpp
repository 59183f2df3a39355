#include "battle/actors/boards/DropEntityRefreshInfo.h"

#include "battle/actors/boards/DropEntityRefreshManager.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void DropEntityRefreshAtlas::Init(float waitTime, bool isBg) {
    using Slots = DropEntityRefreshManager;
    refreshTime = waitTime;
    if (HasSlot() || !mMesh.CacheUV(*this)) return;
    _selfIndex = isBg ? Slots::DEFAULT_DROPENTITYVALUE_INDEX : Slots::GetDropEntityValidIndex();
    mMesh.Map(_atlasTiling, _atlasOffset, {static_cast<float>(_selfIndex), 1});
    const Vector2 middle = mMesh.Middle();
    Slots::SetMidValue(_selfIndex, middle.x, middle.y);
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
