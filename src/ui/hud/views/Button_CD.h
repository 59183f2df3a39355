#pragma once

#include "engine/animation/Animation.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// The appearance of a button with a cooldown. Hidden parts are moved off the screen, but stay active.
class Button_CD final : public Component {
public:
    /// `_startCdActive` is visible during the cooldown, `_startCdDeActive` at all other times, and `_canUseCntAvtive`
    /// while uses are left.
    std::vector<Ref<SceneObject>> _startCdActive, _startCdDeActive, _canUseCntAvtive;
    std::vector<Ref<Animation>> _startCdanimation, _endCdanimation;
    /// Sound clip for the end of the cooldown; 0 for none.
    int32_t _endCdAudioID = 0;
    std::vector<Ref<Image>> fillCenter;

    FIELDS(Button_CD, _startCdActive, _startCdDeActive, _canUseCntAvtive, _startCdanimation, _endCdanimation,
           _endCdAudioID, fillCenter)

    /// Shows the button as ready, without a sound or an animation.
    void Init();
    void StartCD();
    void SetLock();
    void EndCD();
    void SetCanUseCntZero();
    void SetCanUseCntActive();
    void SetPercent(float percent);

protected:
    void Awake() override { RecordPositions(); }

private:
    /// On the first call, stores the original positions of the parts. Calling it in `Awake` isn't enough, because
    /// `Awake` doesn't run while the button is inactive.
    void RecordPositions();
    void SetCooling(bool cooling);

    std::vector<Vector3> _startCdActivePosition, _startCdDeActivePosition, _canUseCntActivePosition;
    bool mRecorded = false;
};

}  // namespace Quillory
