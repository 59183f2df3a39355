#include "battle/actors/boards/DropEntityRefreshManager.h"

#include <array>

#include "engine/base/Runtime.h"
#include "engine/render/materials/ShaderGlobals.h"

namespace Quillory {

namespace {

struct PieSlots {
    static constexpr int32_t kCount = DropEntityRefreshManager::MAX_DROPENTITY_VALUE, kAllocatableSlots = 126;
    static constexpr float kFull = 360;

    PieSlots() { _angleValue.fill(kFull); }
    static PieSlots& Get() { return Runtime::State<PieSlots>(); }
    static bool Has(int32_t index) { return index >= 0 && index < kCount; }

    std::array<float, kCount> _angleValue, _uvXMidValue{}, _uvYMidValue{};
    std::array<bool, kCount> taken{};
    int32_t lastIndex = -1;
};

}  // namespace

void DropEntityRefreshManager::InitDropEntityRefreshArrary() {
    PieSlots::Get() = {};
}

void DropEntityRefreshManager::SetDropEntityShaderValue() {
    ShaderGlobals::Values().SetFloatArray("_AngleValue", PieSlots::Get()._angleValue);
    ShaderGlobals::Values().SetFloatArray("_UVXMidValue", PieSlots::Get()._uvXMidValue);
    ShaderGlobals::Values().SetFloatArray("_UVYMidValue", PieSlots::Get()._uvYMidValue);
}

int32_t DropEntityRefreshManager::GetDropEntityValidIndex() {
    PieSlots& slots = PieSlots::Get();
    for (int32_t step = 1; step <= PieSlots::kAllocatableSlots; ++step) {
        const int32_t index = (slots.lastIndex + step) % PieSlots::kAllocatableSlots;
        if (std::exchange(slots.taken[index], true)) continue;
        slots._angleValue[index] = 0;
        return slots.lastIndex = index;
    }
    return DEFAULT_DROPENTITYVALUE_INDEX;
}

void DropEntityRefreshManager::RecoverIndex(int32_t index) {
    if (!PieSlots::Has(index)) return;
    PieSlots::Get().taken[index] = false;
    SetValue(index, PieSlots::kFull);
    SetMidValue(index, 0, 0);
}

void DropEntityRefreshManager::SetValue(int32_t index, float angle) {
    if (PieSlots::Has(index)) PieSlots::Get()._angleValue[index] = angle;
}

void DropEntityRefreshManager::SetMidValue(int32_t index, float x, float y) {
    if (!PieSlots::Has(index)) return;
    PieSlots::Get()._uvXMidValue[index] = x;
    PieSlots::Get()._uvYMidValue[index] = y;
}

}  // namespace Quillory
