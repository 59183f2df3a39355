#pragma once

#include "ui/battleinfo/modes/royale/MiniMapView.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

class IngameBattleRoyaleView final : public Component, public IUIView {
public:
    Ref<SceneObject> SurvivingMask, SelfEnergyCellObj;
    HudText SurvivingNum, SurvivingTitle, EnergyText;
    Ref<AnimationOperation> windowAnimation;
    MiniMapView miniMapView;

    FIELDS(IngameBattleRoyaleView, SurvivingMask, SelfEnergyCellObj, windowAnimation, miniMapView)

    void CreateView(SceneObject& root) override {
        SurvivingNum = HudText::Find(SurvivingMask.Get(), "SurvivingNum");
        SurvivingTitle = HudText::Find(SurvivingMask.Get(), "Text");
        EnergyText = HudText::Find(SelfEnergyCellObj.Get(), "Energy");
        miniMapView.PoisonTipTime = HudText::Find(&root, "TimerRoot/MiniMapNode/MiniMapMask/BG/bar_bg/Time");
    }
    void DestroyView() override {}
};

}  // namespace Quillory
