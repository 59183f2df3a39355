#pragma once

#include <cstdint>

namespace Quillory {

/// The fills and opacities of all bars in the scene, in slots that their shader reads. A slot that was taken several
/// times for one actor is free when all have given it back. Unknown slots read 1 and take no value.
class BloodValueManager {
public:
    static constexpr int32_t MAX_BLOOD_VALUE = 128;
    /// The slot shared by all who have none of their own; always 1.
    static constexpr int32_t DEFAULT_BLOODVALUE_INDEX = 127;

    /// Makes every slot free, with the value 1.
    static void InitBloodArrary();
    static void InitBloodAlphaArrary();
    /// Writes the slots into the global arrays "_BloodValue" and "_BloodAlpha".
    static void SetBloodShaderValue();
    static void SetBloodShaderAlphaValue();

    /// Takes a free slot: for a fill the lowest, for an opacity the next one after the last.
    static int32_t GetValidIndex();
    static int32_t GetAlphaValidIndex();
    /// Takes the slot that all boards of the actor share.
    static int32_t GetActorBloodValidIndex(uint64_t actorIndex, bool bUseActorIndex);
    static int32_t GetActorAlphaValidIndex(uint64_t actorIndex);
    static void RecoverIndex(int32_t index);
    static void RecoverAlphaIndex(int32_t index);
    /// Frees both slots of the actor, whoever still has them.
    static void RecoverActorIndex(uint64_t actorIndex);

    static float GetCurValue(int32_t index);
    static float GetAlphaValue(int32_t index);
    static void SetValue(int32_t index, float value);
    static void SetAlphaValue(int32_t index, float value);
};

}  // namespace Quillory
