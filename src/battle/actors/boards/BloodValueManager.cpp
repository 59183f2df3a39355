#include "battle/actors/boards/BloodValueManager.h"

#include <array>
#include <optional>

#include "battle/actors/model/ActorTags.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"
#include "ecs/world/GameSystems.h"
#include "engine/render/materials/ShaderGlobals.h"

namespace Quillory {

namespace {

/// The last slot. It is shared by all bars that have no slot of their own, and is never reserved.
constexpr int32_t kSharedSlot = BloodValueManager::DEFAULT_BLOODVALUE_INDEX;
/// Number of slots that can be reserved: all those before `kSharedSlot`.
constexpr int32_t kOwnSlots = kSharedSlot;

/// An array of the shader, with one element (slot) for each bar, and the users of each slot.
class SlotTable {
public:
    SlotTable() { values.fill(1); }

    std::array<float, BloodValueManager::MAX_BLOOD_VALUE> values;

    /// Returns whether a slot can be reserved. False for `kSharedSlot` and invalid indices.
    static bool IsOwn(int32_t slot) { return slot >= 0 && slot < kOwnSlots; }

    /// Reserves a slot, and returns its index. If the actor already has a slot, reserves it once more. Otherwise,
    /// searches for a free slot, starting at `first`. Returns `kSharedSlot` if all slots are in use.
    int32_t Take(int32_t first, std::optional<uint64_t> actor = {}) {
        int32_t slot = actor ? SlotOf(*actor) : kSharedSlot;
        if (!IsOwn(slot)) {
            slot = FindFree(first);
            if (!IsOwn(slot)) return kSharedSlot;
            lastIndex = slot;
        }
        ++mUses[slot].users;
        mUses[slot].actor = actor;
        return slot;
    }

    void Release(int32_t slot) {
        if (IsOwn(slot) && --mUses[slot].users <= 0) Free(slot);
    }

    void Free(int32_t slot) {
        if (!IsOwn(slot)) return;
        mUses[slot] = {};
        values[slot] = 1;
    }

    /// Returns the slot that the actor's bars share, or `kSharedSlot` if there is none.
    int32_t SlotOf(uint64_t actor) const {
        const auto found = std::ranges::find(mUses, std::optional(actor), &Use::actor);
        return found == mUses.end() ? kSharedSlot : static_cast<int32_t>(found - mUses.begin());
    }

    /// The free slot that was found last. -1 if there hasn't been any.
    int32_t lastIndex = -1;

private:
    struct Use {
        int32_t users = 0;
        /// The actor whose bars share the slot. Empty if the slot belongs to a single bar.
        std::optional<uint64_t> actor;
    };

    /// Returns the first free slot from `first` on, continuing at 0 after the last one. `kSharedSlot` if there is none.
    int32_t FindFree(int32_t first) const {
        for (int32_t i = 0; i < kOwnSlots; ++i) {
            const int32_t slot = (first + i) % kOwnSlots;
            if (mUses[slot].users == 0) return slot;
        }
        return kSharedSlot;
    }

    std::array<Use, kOwnSlots> mUses;
};

struct BloodTables {
    SlotTable fills, alphas;
};

SlotTable& Fills() {
    return Runtime::State<BloodTables>().fills;
}

SlotTable& Alphas() {
    return Runtime::State<BloodTables>().alphas;
}

}  // namespace

void BloodValueManager::InitBloodArrary() {
    Fills() = {};
}

void BloodValueManager::InitBloodAlphaArrary() {
    Alphas() = {};
}

void BloodValueManager::SetBloodShaderValue() {
    ShaderGlobals::Values().SetFloatArray("_BloodValue", Fills().values);
}

void BloodValueManager::SetBloodShaderAlphaValue() {
    ShaderGlobals::Values().SetFloatArray("_BloodAlpha", Alphas().values);
}

int32_t BloodValueManager::GetValidIndex() {
    return Fills().Take(0);
}

int32_t BloodValueManager::GetAlphaValidIndex() {
    return Alphas().Take(Alphas().lastIndex + 1);
}

int32_t BloodValueManager::GetActorBloodValidIndex(uint64_t actorIndex, bool bUseActorIndex) {
    return bUseActorIndex ? Fills().Take(0, actorIndex) : GetValidIndex();
}

int32_t BloodValueManager::GetActorAlphaValidIndex(uint64_t actorIndex) {
    return Alphas().Take(Alphas().lastIndex + 1, actorIndex);
}

void BloodValueManager::RecoverIndex(int32_t index) {
    Fills().Release(index);
}

void BloodValueManager::RecoverAlphaIndex(int32_t index) {
    Alphas().Release(index);
}

void BloodValueManager::RecoverActorIndex(uint64_t actorIndex) {
    for (SlotTable* table : {&Fills(), &Alphas()}) table->Free(table->SlotOf(actorIndex));
}

float BloodValueManager::GetCurValue(int32_t index) {
    return SlotTable::IsOwn(index) ? Fills().values[index] : 1;
}

float BloodValueManager::GetAlphaValue(int32_t index) {
    return SlotTable::IsOwn(index) ? Alphas().values[index] : 1;
}

void BloodValueManager::SetValue(int32_t index, float value) {
    if (SlotTable::IsOwn(index)) Fills().values[index] = value;
}

void BloodValueManager::SetAlphaValue(int32_t index, float value) {
    if (SlotTable::IsOwn(index)) Alphas().values[index] = value;
}

/// Sends the fill levels and opacities of all bars to the shader.
class BloodUpdateSystem final : public CommonSystem<GameEntity>, public IInitializeSystem, public IExecuteSystem {
public:
    BloodUpdateSystem() : CommonSystem(Matcher::AllOf<TagRoleTypeComponent, RenderTransformComponent>()) {}

    void Initialize() override {
        BloodValueManager::InitBloodArrary();
        BloodValueManager::InitBloodAlphaArrary();
    }

    void Execute() override {
        BloodValueManager::SetBloodShaderValue();
        BloodValueManager::SetBloodShaderAlphaValue();
    }
};

REGISTER_SYSTEM(BloodUpdateSystem)

}  // namespace Quillory
