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
    /// Marks a slot that is a result.
    Ref<Image> selected;

    FIELDS(LuckyWheelItem, icon, selected)
};

/// The ring of slots. Its object also has a `TimelineOperation`, whose close clip must have a length.
class LuckyWheelView final : public PVEView {
public:
    Ref<SceneObject> dynamicRoot, staticRoot;
    std::vector<Ref<LuckyWheelItem>> items;
    /// The highlights of the slots, which take turns.
    std::vector<Ref<Image>> Effects;
    Ref<Button> SkipBtn;
    /// Keeps touches from what lies behind the wheel.
    Ref<Graphic> Raycast;
    /// Seconds: ahead of the wheel's first step, of a step, on the results, and of a highlight's fading.
    float DelaySecond = 0, MoveTime = 0, WaitTime = 0, FadeTime = 0;
    /// How many laps the wheel runs, and how often it flashes on a result.
    int32_t RevolutionNum = 0, KiraKiraNum = 0;
    Color CircleColor;
    int32_t RollingSoundId = 0, BingoSoundId = 0;

    FIELDS(LuckyWheelView, dynamicRoot, staticRoot, items, Effects, SkipBtn, Raycast, DelaySecond, MoveTime, WaitTime,
           FadeTime, RevolutionNum, KiraKiraNum, CircleColor, RollingSoundId, BingoSoundId)

    void CreateView(SceneObject&) override;
    /// Opens the wheel with these parts. False, and a line of the log, unless there is one for each slot.
    bool Show(std::span<const int32_t> finalParts);
    /// Closes the wheel. At the end of its clip the battle goes on, and the results are called for.
    void Hide();
    /// Takes the wheel away at once, and nobody hears of it.
    void Vanish();

    /// Lights the highlight of this step on the slot, and lets it fade.
    void Highlight(size_t step, size_t slot);
    void Mark(size_t slot);

private:
    void ShowRoots(bool shown);
    void Block(bool touches);
    void OnOpenComplete(PlayableDirector& director);
    void OnCloseComplete(PlayableDirector&);

    Ref<TimelineOperation> Anim;
    /// The fading of each highlight.
    std::vector<Tween> mFades;
};

}  // namespace Quillory
