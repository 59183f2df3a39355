#pragma once

#include "battle/weapons/aiming/ICrossHairHud.h"
#include "engine/text/Label.h"
#include "engine/timeline/PlayableDirector.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/Forward.h"
#include "ui/framework/windows/Window.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

class PartsInfoComponent;
class TimelineOperation;

/// Base class for views that need neither `CreateView` nor `DestroyView`.
class PVEView : public Component, public IUIView {
public:
    void CreateView(SceneObject&) override {}
    void DestroyView() override {}
};

/// Helpers for the monster mode's windows. The mode exists in an older and a newer version, with different windows and
/// messages. The skills and items that players collect in this mode are called "parts".
namespace PVEUtil {

/// Returns the skills and items ("parts") of the local player; null until the server has reported any.
PartsInfoComponent* Parts();
const PbProtocol::PassiveSkillInfosData* PartRow(int32_t partId);
const PbProtocol::PveInfoData* LevelRow();
int32_t PlayerIndex();
bool IsPaused();

/// Sends the skill or item that the player has chosen from an offer. `timeStamp` identifies the offer.
void SendChoice(int32_t chooseType, int64_t timeStamp, int32_t partId);
/// Makes the scripts show an advert, after which the player receives `reward`. Also notifies the battle server. Does
/// nothing if `SDKManager.CheckNeedFetchAd` returns false.
void WatchRewardAd(int32_t sourceType, const ScriptValue& reward);
/// Shows an advert, after which the player receives all skills and items in the current offer.
void WatchAdForAllParts();

}  // namespace PVEUtil

}  // namespace Quillory
