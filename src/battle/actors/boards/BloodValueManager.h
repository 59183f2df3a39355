#pragma once

#include <cstdint>

namespace Quillory {

/// Stores the fill levels ("blood") and opacities ("alpha") of all health bars in the scene, in two arrays that the
/// shader reads. A health bar reserves an index in each array. Indices are reference-counted, because the billboards of
/// an actor can share them. For an invalid index, getters return 1 and setters do nothing.
class BloodValueManager {
public:
    static constexpr int32_t MAX_BLOOD_VALUE = 128;
    /// Index for billboards that couldn't reserve their own. The value at this index is always 1.
    static constexpr int32_t DEFAULT_BLOODVALUE_INDEX = 127;

    /// Resets all fill levels to 1, and releases their indices.
    static void InitBloodArrary();
    /// Resets all opacities to 1, and releases their indices.
    static void InitBloodAlphaArrary();
    /// Copies the fill levels to the shader's global array "_BloodValue".
    static void SetBloodShaderValue();
    /// Copies the opacities to the shader's global array "_BloodAlpha".
    static void SetBloodShaderAlphaValue();

    /// Reserves an index for a fill level. Returns `DEFAULT_BLOODVALUE_INDEX` if all indices are in use.
    static int32_t GetValidIndex();
    /// Reserves an index for an opacity. Returns `DEFAULT_BLOODVALUE_INDEX` if all indices are in use.
    static int32_t GetAlphaValidIndex();
    /// Reserves an index for the fill level of one of the actor's billboards. If `bUseActorIndex` is true, all
    /// billboards of the actor share one index.
    static int32_t GetActorBloodValidIndex(uint64_t actorIndex, bool bUseActorIndex);
    /// Reserves an index for the opacity of one of the actor's billboards. All billboards of the actor share one index.
    static int32_t GetActorAlphaValidIndex(uint64_t actorIndex);
    static void RecoverIndex(int32_t index);
    static void RecoverAlphaIndex(int32_t index);
    /// Releases the indices that the actor's billboards share, even if some billboards still use them.
    static void RecoverActorIndex(uint64_t actorIndex);

    static float GetCurValue(int32_t index);
    static float GetAlphaValue(int32_t index);
    static void SetValue(int32_t index, float value);
    static void SetAlphaValue(int32_t index, float value);
};

}  // namespace Quillory
