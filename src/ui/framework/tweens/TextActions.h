#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "ui/framework/tweens/CCAction.h"

namespace Quillory {

class AudioClip;
class AudioSource;
class Label;

/// Counts a number up or down on the target's label.
class CCNumberTurn final : public CCAction {
public:
    CCNumberTurn(int start, int end, float time) : CCAction(time), startNumber(start), endNumber(end) {}
    static std::shared_ptr<CCNumberTurn> Create(int start, int end, float time);

private:
    void StartRun() override { Show(startNumber); }
    void OnUpdate(float ratio) override;
    void EndRun() override { Show(endNumber); }
    void Show(int number) const;

    int startNumber, endNumber;
};

/// Shows text one character at a time, like a typewriter. If there is a sound clip, plays it for each character.
class CCUITypewriting final : public CCActionTime {
public:
    CCUITypewriting(Label* text, std::string content, float time, std::shared_ptr<const AudioClip> clip);
    ~CCUITypewriting() override;
    static std::shared_ptr<CCUITypewriting> Cerate(Label* text, std::string content, float time,
                                                   std::shared_ptr<const AudioClip> clip);

    void Stop() override;

private:
    void StartRun() override;
    void EndRun() override;

    Ref<Label> MyText;
    std::string Content;
    std::shared_ptr<const AudioClip> Audio;
    Ref<AudioSource> Source;
    Ref<Component> mHost;
    RoutineHandle mWriting;
};

}  // namespace Quillory
