#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Plays sounds, heard alike everywhere: all when it is switched on, one on a clip's event, or the first for a script.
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

/// The sound of a control. A second click starts it anew.
class AudioInfo final : public Component {
public:
    int32_t m_audioId = 0;
    bool playAudio = false;

    FIELDS(AudioInfo, m_audioId)
    METHODS(AudioInfo, PlayClickAudio, PlayAnimationAudio)

    void PlayClickAudio();
    /// The event of older clips is taken, and plays nothing.
    void PlayAnimationAudio(int32_t) {}
};

}  // namespace Quillory
