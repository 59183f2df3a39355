#pragma once

#include "engine/text/Label.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

class GameEntity;

/// The cell of a player in the lists of the modes' windows.
class IngamePlayerInfoView final : public Component {
public:
    Ref<Image> m_kIcon;
    Ref<SceneObject> m_kSelfTag, m_kBlueBg, m_kRedBg, m_kDeathMask;
    Ref<Label> m_kDeathTimeTxt, m_kTargetNumTxt;
    Color m_kTargetNum_RedColor, m_kTargetNum_BlueColor, m_kTargetNum_HigentColor;

    FIELDS(IngamePlayerInfoView, m_kIcon, m_kSelfTag, m_kBlueBg, m_kRedBg, m_kDeathMask, m_kDeathTimeTxt,
           m_kTargetNumTxt, m_kTargetNum_RedColor, m_kTargetNum_BlueColor, m_kTargetNum_HigentColor)

    /// Seconds until the player comes back; below 1 while none are counted.
    int32_t m_kReviveTime = 0;

    void InitPlayerInfo(const GameEntity& entity, bool isSameSide);
    /// Counts the seconds until the player comes back; a count that runs already goes on.
    void StartTimer(int32_t seconds);

protected:
    void Update() override;

private:
    double m_kLastRecordTime = 0;
};

}  // namespace Quillory
