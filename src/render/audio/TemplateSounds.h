#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Plays sounds that are equally loud everywhere. Depending on `triggerType`, it plays all of them when it is enabled,
/// one for each animation event, or the first one when a script calls `OnUserCall`.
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

/// The sound of a control. Each click plays it from the start.
class AudioInfo final : public Component {
public:
    int32_t m_audioId = 0;
    bool playAudio = false;

    FIELDS(AudioInfo, m_audioId)
    METHODS(AudioInfo, PlayClickAudio, PlayAnimationAudio)

    void PlayClickAudio();
    /// Does nothing. Only exists because older animations call it.
    void PlayAnimationAudio(int32_t) {}
};

}  // namespace Quillory
