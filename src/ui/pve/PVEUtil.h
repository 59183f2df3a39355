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

/// None until the server has told of parts.
PartsInfoComponent* Parts();
const PbProtocol::PassiveSkillInfosData* PartRow(int32_t partId);
const PbProtocol::PveInfoData* LevelRow();
int32_t PlayerIndex();
bool IsPaused();

/// Answers the offer of that stamp.
void SendChoice(int32_t chooseType, int64_t timeStamp, int32_t partId);
/// Unless the scripts refuse: tells the battle service, and has them show the advert for that reward.
void WatchRewardAd(int32_t sourceType, const ScriptValue& reward);
/// The same for all parts of the open offer.
void WatchAdForAllParts();

}  // namespace PVEUtil

}  // namespace Quillory
