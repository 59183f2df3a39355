#pragma once

#include <cstdint>

namespace Quillory {

/// Stores the fill levels ("blood") and opacities ("alpha") of all health bars in the scene, in two arrays that the
/// shader reads. A health bar reserves an index in each array. Indices are reference-counted, because the billboards of
/// an actor can share them. For an invalid index, getters return 1 and setters do nothing.
class BloodValueManager {
public:
    static constexpr int32_t MAX_BLOOD_VALUE = 128;
    /// Array index that is used by bars and icons whose value never changes, and by those for which no other index was
    /// free. The values at this index are always 1: full and opaque.
    static constexpr int32_t DEFAULT_BLOODVALUE_INDEX = 127;

    /// Resets the fill levels of all health bars to 1 (full), and releases their array indices.
    static void InitBloodArrary();
    /// Resets the opacities of all health bars to 1 (opaque), and releases their array indices.
    static void InitBloodAlphaArrary();
    /// Copies the fill levels of all health bars to the shader's global array "_BloodValue".
    static void SetBloodShaderValue();
    /// Copies the opacities of all health bars to the shader's global array "_BloodAlpha".
    static void SetBloodShaderAlphaValue();

    /// Reserves an array index for the fill level of a health bar. Returns `DEFAULT_BLOODVALUE_INDEX` if all indices
    /// are in use.
    static int32_t GetValidIndex();
    /// Reserves an array index for the opacity of a health bar. Returns `DEFAULT_BLOODVALUE_INDEX` if all indices are
    /// in use.
    static int32_t GetAlphaValidIndex();
    /// Reserves an array index for the fill level of one of the actor's bars. If `bUseActorIndex` is true, all bars of
    /// the actor share one index.
    static int32_t GetActorBloodValidIndex(uint64_t actorIndex, bool bUseActorIndex);
    /// Reserves an array index for the opacity of one of the actor's bars and icons. All of them share one index.
    static int32_t GetActorAlphaValidIndex(uint64_t actorIndex);
    static void RecoverIndex(int32_t index);
    static void RecoverAlphaIndex(int32_t index);
    /// Releases the array indices that the actor's bars and icons share, even if some of them are still visible.
    static void RecoverActorIndex(uint64_t actorIndex);

    static float GetCurValue(int32_t index);
    static float GetAlphaValue(int32_t index);
    static void SetValue(int32_t index, float value);
    static void SetAlphaValue(int32_t index, float value);
};

}  // namespace Quillory
