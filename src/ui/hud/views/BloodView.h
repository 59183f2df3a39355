#pragma once

#include "engine/timeline/PlayableDirector.h"
#include "engine/ui/graphics/Image.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// Base of the views to which a `BloodController` can be bound.
class DamageNumView : public Component, public IUIView {
public:
    /// Around which the player's own numbers appear.
    Ref<Transform> DamageNumRoot;

    FIELDS(DamageNumView, DamageNumRoot)
};

/// One that also shows the player's own health.
class BloodView : public DamageNumView {
public:
    /// The bars that get lines.
    Ref<Image> PlayerHpBarImage, Img_Shield;
    /// The red edge.
    Ref<SceneObject> Blood;
    /// Two that play when the health gets low, and one for its recovery.
    std::vector<Ref<PlayableDirector>> BloodAnim;
    Ref<PlayableDirector> anim_BloodPack;
    /// Front, back, left, right; the marks go on with front left, front right, back left and back right.
    std::vector<Ref<PlayableDirector>> HitTipsAnim;
    std::vector<Ref<SceneObject>> HitTips;

    FIELDS_AND_BASE(BloodView, DamageNumView, PlayerHpBarImage, Img_Shield, Blood, BloodAnim, anim_BloodPack,
                    HitTipsAnim, HitTips)
};

}  // namespace Quillory
