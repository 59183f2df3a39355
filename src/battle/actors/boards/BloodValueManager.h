#pragma once

#include <cstdint>

namespace Quillory {

/// Fill levels ("blood") and opacities ("alpha") of all bars in the scene, in slots that the shader reads. Slots are
/// reference-counted, because the boards of an actor can share them. Invalid slots read as 1 and ignore writes.
class BloodValueManager {
public:
    static constexpr int32_t MAX_BLOOD_VALUE = 128;
    /// Slot shared by all boards that don't have their own. Its value is always 1.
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
    /// Returns the fill level slot that the actor's boards share, allocating it if necessary. If `bUseActorIndex` is
    /// false, always allocates a separate slot.
    static int32_t GetActorBloodValidIndex(uint64_t actorIndex, bool bUseActorIndex);
    /// Returns the opacity slot that the actor's boards share, allocating it if necessary.
    static int32_t GetActorAlphaValidIndex(uint64_t actorIndex);
    static void RecoverIndex(int32_t index);
    static void RecoverAlphaIndex(int32_t index);
    /// Frees both slots of the actor, even if boards still use them.
    static void RecoverActorIndex(uint64_t actorIndex);

    static float GetCurValue(int32_t index);
    static float GetAlphaValue(int32_t index);
    static void SetValue(int32_t index, float value);
    static void SetAlphaValue(int32_t index, float value);
};

}  // namespace Quillory
