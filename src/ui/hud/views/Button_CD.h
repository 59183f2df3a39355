#pragma once

#include "engine/animation/Animation.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// The looks of a button that cools down. Its parts are moved out of sight, never switched off.
class Button_CD final : public Component {
public:
    /// Objects that are shown while the button cools, while it is ready, and while uses are left.
    std::vector<Ref<SceneObject>> _startCdActive, _startCdDeActive, _canUseCntAvtive;
    std::vector<Ref<Animation>> _startCdanimation, _endCdanimation;
    /// The sound at the end of the cool-down; 0 for none.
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
    /// Keeps where the parts stand, once; a button that was never active has not woken up.
    void RecordPositions();
    void SetCooling(bool cooling);

    std::vector<Vector3> _startCdActivePosition, _startCdDeActivePosition, _canUseCntActivePosition;
    bool mRecorded = false;
};

}  // namespace Quillory
