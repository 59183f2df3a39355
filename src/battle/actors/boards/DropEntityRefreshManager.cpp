#include "battle/actors/boards/DropEntityRefreshManager.h"

#include <array>

#include "engine/base/Runtime.h"
#include "engine/render/materials/ShaderGlobals.h"

namespace Quillory {

namespace {

struct CountdownSlots {
    static constexpr int32_t kCount = DropEntityRefreshManager::MAX_DROPENTITY_VALUE, kAllocatableSlots = 126;
    static constexpr float kFull = 360;

    CountdownSlots() { _angleValue.fill(kFull); }
    static CountdownSlots& Get() { return Runtime::State<CountdownSlots>(); }
    static bool Has(int32_t index) { return index >= 0 && index < kCount; }

    std::array<float, kCount> _angleValue, _uvXMidValue{}, _uvYMidValue{};
    std::array<bool, kCount> taken{};
    int32_t lastIndex = -1;
};

}  // namespace

void DropEntityRefreshManager::InitDropEntityRefreshArrary() {
    CountdownSlots::Get() = {};
}

void DropEntityRefreshManager::SetDropEntityShaderValue() {
    ShaderGlobals::Values().SetFloatArray("_AngleValue", CountdownSlots::Get()._angleValue);
    ShaderGlobals::Values().SetFloatArray("_UVXMidValue", CountdownSlots::Get()._uvXMidValue);
    ShaderGlobals::Values().SetFloatArray("_UVYMidValue", CountdownSlots::Get()._uvYMidValue);
}

int32_t DropEntityRefreshManager::GetDropEntityValidIndex() {
    CountdownSlots& slots = CountdownSlots::Get();
    for (int32_t step = 1; step <= CountdownSlots::kAllocatableSlots; ++step) {
        const int32_t index = (slots.lastIndex + step) % CountdownSlots::kAllocatableSlots;
        if (slots.taken[index]) continue;
        slots.taken[index] = true;
        slots._angleValue[index] = 0;
        return slots.lastIndex = index;
    }
    return DEFAULT_DROPENTITYVALUE_INDEX;
}

void DropEntityRefreshManager::RecoverIndex(int32_t index) {
    if (!CountdownSlots::Has(index)) return;
    CountdownSlots::Get().taken[index] = false;
    SetValue(index, CountdownSlots::kFull);
    SetMidValue(index, 0, 0);
}

void DropEntityRefreshManager::SetValue(int32_t index, float angle) {
    if (CountdownSlots::Has(index)) CountdownSlots::Get()._angleValue[index] = angle;
}

void DropEntityRefreshManager::SetMidValue(int32_t index, float x, float y) {
    if (!CountdownSlots::Has(index)) return;
    CountdownSlots::Get()._uvXMidValue[index] = x;
    CountdownSlots::Get()._uvYMidValue[index] = y;
}

}  // namespace Quillory
