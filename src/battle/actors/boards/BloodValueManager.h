#pragma once

#include <cstdint>

namespace Quillory {

/// Stores the fill levels ("blood") and opacities ("alpha") of all health bars in the scene, in two arrays that the
/// shader reads. Each element (slot) is reference-counted, because the billboards of an actor can share it. For an
/// invalid index, getters return 1 and setters do nothing.
class BloodValueManager {
public:
    static constexpr int32_t MAX_BLOOD_VALUE = 128;
    /// Slot that billboards without their own slot use. Its value is always 1.
    static constexpr int32_t DEFAULT_BLOODVALUE_INDEX = 127;

    /// Frees all fill level slots and resets their values to 1.
    static void InitBloodArrary();
    /// Frees all opacity slots and resets their values to 1.
    static void InitBloodAlphaArrary();
    /// Copies the fill levels to the shader's global array "_BloodValue".
    static void SetBloodShaderValue();
    /// Copies the opacities to the shader's global array "_BloodAlpha".
    static void SetBloodShaderAlphaValue();

    /// Allocates a fill level slot. Returns the shared slot if none is free.
    static int32_t GetValidIndex();
    /// Allocates an opacity slot. Returns the shared slot if none is free.
    static int32_t GetAlphaValidIndex();
    /// Returns the slot with the fill level that all billboards of the actor share, and allocates it if necessary. If
    /// `bUseActorIndex` is false, always allocates a separate slot.
    static int32_t GetActorBloodValidIndex(uint64_t actorIndex, bool bUseActorIndex);
    /// Returns the slot with the opacity that all billboards of the actor share, and allocates it if necessary.
    static int32_t GetActorAlphaValidIndex(uint64_t actorIndex);
    static void RecoverIndex(int32_t index);
    static void RecoverAlphaIndex(int32_t index);
    /// Frees the shared slots of the actor, even if billboards still use them.
    static void RecoverActorIndex(uint64_t actorIndex);

    static float GetCurValue(int32_t index);
    static float GetAlphaValue(int32_t index);
    static void SetValue(int32_t index, float value);
    static void SetAlphaValue(int32_t index, float value);
};

}  // namespace Quillory
