/*
 * Connects a billboard to its slots in the shared value arrays: initialising reserves them and
 * writes their indices into the mesh, and the setters then change only array values. An own index
 * of -1 marks a billboard that isn't initialised.
 */
#include "battle/actors/boards/BillboardAtlas.h"

#include "battle/actors/boards/BloodValueManager.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void BillboardAtlas::Init(uint64_t actorIndex, bool bBlood, bool bAlpha, bool bUseActorIndex) {
    if (_selfIndex != -1 || !mMesh.CacheUV(*this)) return;
    _selfIndex = _alphaIndex = BloodValueManager::DEFAULT_BLOODVALUE_INDEX;
    if (bBlood) _selfIndex = BloodValueManager::GetActorBloodValidIndex(actorIndex, bUseActorIndex);
    if (bAlpha) _alphaIndex = BloodValueManager::GetActorAlphaValidIndex(actorIndex);
    mMesh.Map(_atlasTiling, _atlasOffset, {static_cast<float>(_selfIndex), static_cast<float>(_alphaIndex)});
}

void BillboardAtlas::Uinit() {
    if (_selfIndex == -1) return;
    // Resetting the index while releasing it makes a second call harmless to other users of the
    // slot.
    BloodValueManager::RecoverIndex(std::exchange(_selfIndex, -1));
    BloodValueManager::RecoverAlphaIndex(std::exchange(_alphaIndex, -1));
    mMesh.Restore();
}

void BillboardAtlas::BillboardClip(float value) {
    // The level is stored as an atlas coordinate: with tiling 0.25 and offset 0.5, half full
    // becomes 0.625.
    BloodValueManager::SetValue(_selfIndex, _atlasTiling.x * value + _atlasOffset.x);
}

float BillboardAtlas::GetBillboardVal() const {
    return (BloodValueManager::GetCurValue(_selfIndex) - _atlasOffset.x) / _atlasTiling.x;
}

void BillboardAtlas::BillboardSetAlpha(float value) {
    BloodValueManager::SetAlphaValue(_alphaIndex, value);
}

float BillboardAtlas::GetBillboardAlpha() const {
    return BloodValueManager::GetAlphaValue(_alphaIndex);
}

REGISTER_COMPONENT(BillboardAtlas)

}  // namespace Quillory
