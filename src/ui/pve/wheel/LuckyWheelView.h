#pragma once

#include "engine/tween/Tween.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Button.h"
#include "render/effects/TimelineOperation.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

/// A slot of the wheel.
class LuckyWheelItem final : public PVEView {
public:
    Ref<Image> icon;
    /// Visible if the slot is one of the results.
    Ref<Image> selected;

    FIELDS(LuckyWheelItem, icon, selected)
};

/// The wheel's ring of slots. Its object needs a `TimelineOperation` with a closing clip of nonzero length, because the
/// battle resumes when this clip ends.
class LuckyWheelView final : public PVEView {
public:
    Ref<SceneObject> dynamicRoot, staticRoot;
    std::vector<Ref<LuckyWheelItem>> items;
    /// Images for highlighting slots. The wheel uses them in turn.
    std::vector<Ref<Image>> Effects;
    Ref<Button> SkipBtn;
    /// Blocks touches on elements behind the wheel.
    Ref<Graphic> Raycast;
    /// All in seconds: `DelaySecond` is the delay before the wheel starts, `MoveTime` the duration of a step,
    /// `WaitTime` the time for which the results are shown, and `FadeTime` the time for a highlight to fade out.
    float DelaySecond = 0, MoveTime = 0, WaitTime = 0, FadeTime = 0;
    /// `RevolutionNum` is the number of laps, `KiraKiraNum` the number of times a result flashes.
    int32_t RevolutionNum = 0, KiraKiraNum = 0;
    Color CircleColor;
    int32_t RollingSoundId = 0, BingoSoundId = 0;

    FIELDS(LuckyWheelView, dynamicRoot, staticRoot, items, Effects, SkipBtn, Raycast, DelaySecond, MoveTime, WaitTime,
           FadeTime, RevolutionNum, KiraKiraNum, CircleColor, RollingSoundId, BingoSoundId)

    void CreateView(SceneObject&) override;
    /// Opens the wheel with the given skills and items. If their number differs from the number of slots, logs an error
    /// and returns false.
    bool Show(std::span<const int32_t> finalParts);
    /// Closes the wheel. When the closing clip has ended, the battle resumes and `Quillory_ECS_UI_PVE2LuckyWheelFinish`
    /// is raised.
    void Hide();
    /// Hides the wheel immediately, without resuming the battle or raising an event.
    void HideImmediately();

    /// Highlights a slot with one of the images in `Effects`, which then fades out. `step` selects the image.
    void Highlight(size_t step, size_t slot);
    void Mark(size_t slot);

private:
    void ShowRoots(bool visible);
    void BlockTouches(bool blocked);
    void OnOpenComplete(PlayableDirector& director);
    void OnCloseComplete(PlayableDirector&);

    Ref<TimelineOperation> Anim;
    /// The fade-out of each image in `Effects`.
    std::vector<Tween> mFades;
};

}  // namespace Quillory
