#pragma once

#include "engine/text/Label.h"
#include "engine/ui/graphics/Image.h"
#include "ui/framework/inputs/PressListeners.h"
#include "ui/framework/states/AnimationOperation.h"

namespace Quillory {

/// The icon of a buff. A long press shows the buff's description.
class BuffItemView final : public Component {
public:
    /// `m_kMask` fills up as the buff runs out.
    Ref<Image> m_kBuffIcon, m_kMask;
    Ref<LongPressListener> m_kBuffBtb;
    Ref<SceneObject> m_kBuffPopup;
    Ref<Label> m_kBuffNameText, m_kBuffDesText;

    FIELDS(BuffItemView, m_kBuffIcon, m_kMask, m_kBuffBtb, m_kBuffPopup, m_kBuffNameText, m_kBuffDesText)

    /// Sets the buff. Returns whether it has changed.
    bool setBuffId(int32_t buffId) { return std::exchange(m_kBuffId, buffId) != buffId; }

protected:
    void Start() override;

private:
    void onClickBuffBtn(SceneObject&, Vector2);
    void onClickMaskBtn(SceneObject&);

    int32_t m_kBuffId = 0;
};

/// The banners that announce new buffs.
class BuffEntryView final : public Component {
public:
    Ref<AnimationOperation> HPAnimation, ATKAnimation, SPDAnimation, JumpAnimation, ShieldAnimation, RecoverAnimation,
        PassiveSkillAnimation;

    FIELDS(BuffEntryView, HPAnimation, ATKAnimation, SPDAnimation, JumpAnimation, ShieldAnimation, RecoverAnimation,
           PassiveSkillAnimation)

    /// Returns the banner for a `PbProtocol::EBuffTipsType`. May be null.
    AnimationOperation* BannerOf(int32_t type) const;
};

}  // namespace Quillory
