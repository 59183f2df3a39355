#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Plays 2D sounds. Depending on `triggerType`, plays all of them when the component is enabled, one per animation
/// event, or the first one when a script calls `OnUserCall`.
class animationAudio final : public Component {
public:
    enum class TriggerType : int32_t { OnEnble = 0, Animation = 1, UserCall = 2 };

    TriggerType triggerType = TriggerType::OnEnble;
    std::vector<int32_t> audioIdList;

    FIELDS(animationAudio, triggerType, audioIdList)
    METHODS(animationAudio, OnPlayAnimation, OnUserCall)

    void OnPlayAnimation(int32_t index);
    void OnUserCall();

protected:
    void OnEnable() override;
};

/// Plays a control's click sound. Each click restarts it.
class AudioInfo final : public Component {
public:
    int32_t m_audioId = 0;
    bool playAudio = false;

    FIELDS(AudioInfo, m_audioId)
    METHODS(AudioInfo, PlayClickAudio, PlayAnimationAudio)

    void PlayClickAudio();
    /// Does nothing. Kept because older animations call it.
    void PlayAnimationAudio(int32_t) {}
};

}  // namespace Quillory
