#pragma once

#include "engine/text/Label.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

class GameEntity;

/// Shows one player in a list of players: the player's icon, and the seconds until a dead player respawns.
class IngamePlayerInfoView final : public Component {
public:
    Ref<Image> m_kIcon;
    Ref<SceneObject> m_kSelfTag, m_kBlueBg, m_kRedBg, m_kDeathMask;
    Ref<Label> m_kDeathTimeTxt, m_kTargetNumTxt;
    Color m_kTargetNum_RedColor, m_kTargetNum_BlueColor, m_kTargetNum_HigentColor;

    FIELDS(IngamePlayerInfoView, m_kIcon, m_kSelfTag, m_kBlueBg, m_kRedBg, m_kDeathMask, m_kDeathTimeTxt,
           m_kTargetNumTxt, m_kTargetNum_RedColor, m_kTargetNum_BlueColor, m_kTargetNum_HigentColor)

    /// Seconds until the player respawns; less than 1 if no countdown is running.
    int32_t m_kReviveTime = 0;

    /// Assigns the cell to a player. The background is blue if the player is on the local player's side, otherwise red.
    void InitPlayerInfo(const GameEntity& entity, bool isSameSide);
    /// Starts counting down to the player's respawn, unless already counting down.
    void StartTimer(int32_t seconds);

protected:
    void Update() override;

private:
    double m_kLastRecordTime = 0;
};

}  // namespace Quillory
