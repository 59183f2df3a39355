#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/hud/guide/GuideListen.h"
#include "ui/hud/guide/IngameGuideView.h"

namespace Quillory {

/// Starts the tutorial steps defined in the table GuideInfo. They have no fixed order: each step starts once, when its
/// condition is met. Components that listen to `SwitchIngameGuideStepEvent` decide what to show.
class GuideController final : public UIController<IngameGuideView> {
public:
    static constexpr int32_t INGAMEGUIDETYPE = 1;

    GuideController();

    void OnDestroy() override;

private:
    static constexpr int32_t kNoStep = -1;

    /// A step that hasn't started yet.
    struct GuideItem {
        int32_t step;
        std::unique_ptr<GuideListen> guideListen;
    };

    void _onEventHandler(const Event& event);
    void OnGuideTrigger(int32_t step);

    std::vector<GuideItem> guideItems;
    int32_t curActive = kNoStep;
    Subscriptions mTriggers;
};

/// Unused, because scripts store the tutorial's progress.
struct GuideModule {};

/// Requests the start of a tutorial step. Has no effect on steps that start with an event of the battle, such as a
/// kill.
void RequestGuideStep(int32_t step);
/// Reports a completed tutorial step to the scripts. Step 1 stands for the whole tutorial.
void SaveGuidePass(int32_t step = 1, bool skipped = false);
/// Returns to the lobby and marks the tutorial as completed.
void LeaveGuide(bool skipped);

}  // namespace Quillory
