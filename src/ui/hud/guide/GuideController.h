#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/hud/guide/GuideListen.h"
#include "ui/hud/guide/IngameGuideView.h"

namespace Quillory {

/// The steps of the tutorial: the rows of GuideInfo for the battle, all armed from its construction on. Whichever
/// condition is met makes its step the current one, once. What a step shows is up to the components that listen.
class GuideController final : public UIController<IngameGuideView> {
public:
    static constexpr int32_t INGAMEGUIDETYPE = 1;

    GuideController();

    void OnDestroy() override;

private:
    static constexpr int32_t kNoStep = -1;

    /// A step that has not begun yet.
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

/// The battle's part of the tutorial. It keeps no progress; the scripts' part does.
struct GuideModule {};

/// Asks for a step of the tutorial that waits for a request.
void RequestGuideStep(int32_t step);
/// Tells the scripts that a step of the tutorial is passed. Step 1 stands for the whole tutorial.
void SaveGuidePass(int32_t step = 1, bool skipped = false);
/// Takes the player back to the lobby, with the tutorial passed.
void LeaveGuide(bool skipped);

}  // namespace Quillory
