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

/// Base of the views that have nothing to bind or to drop.
class PVEView : public Component, public IUIView {
public:
    void CreateView(SceneObject&) override {}
    void DestroyView() override {}
};

/// What the windows of the monster mode ask, and tell the server.
namespace PVEUtil {

/// The parts of the local player; none until the server has told of parts.
PartsInfoComponent* Parts();
const PbProtocol::PassiveSkillInfosData* PartRow(int32_t partId);
const PbProtocol::PveInfoData* LevelRow();
int32_t PlayerIndex();
bool IsPaused();

/// Answers the offer of parts that has this time stamp.
void SendChoice(int32_t chooseType, int64_t timeStamp, int32_t partId);
/// Shows an advert for a reward, unless the scripts refuse: tells the battle service, and has the scripts show it.
void WatchRewardAd(int32_t sourceType, const ScriptValue& reward);
/// Shows an advert whose reward is all parts of the open offer.
void WatchAdForAllParts();

}  // namespace PVEUtil

}  // namespace Quillory
