#pragma once

#include "engine/scene/SceneObject.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/hud/common/HudText.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// Four messages in the middle of the screen, each with its own animation. Modes with two players per camp also have a
/// marker over the partner.
class IngameBattleTipsView final : public Component, public IUIView {
public:
    Ref<SceneObject> targetTipsParent, reviveTimeTipsParent, milestoneTipsParent, killTipsParent, friendTipsObject;
    Ref<AnimationOperation> targetTipsAnim, milestoneTipAnim, reviveTipsTimeAnim, killTipsAnim;
    /// How long the killer's name is shown, in seconds.
    int32_t killInfoTipShowTime = 0;
    /// Height of the partner's marker; see `HudUtil::MarkerHeight`.
    float baseHeight = 1, rate = 0, friendTipsMinHeight = 1.3f, friendTipsMaxHeight = 5;

    FIELDS(IngameBattleTipsView, targetTipsParent, reviveTimeTipsParent, milestoneTipsParent, killTipsParent,
           friendTipsObject, targetTipsAnim, milestoneTipAnim, reviveTipsTimeAnim, killTipsAnim, killInfoTipShowTime,
           baseHeight, rate, friendTipsMinHeight, friendTipsMaxHeight)

    HudText targetTips, reviveTimeTips, milestoneTips, killTips;

    void CreateView(SceneObject& root) override;
    void DestroyView() override {}
};

}  // namespace Quillory
