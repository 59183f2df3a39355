#pragma once

#include "battle/weapons/ICrossHairHud.h"
#include "engine/text/Label.h"
#include "engine/timeline/PlayableDirector.h"
#include "net/NetManager.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/Forward.h"
#include "protocol/pool/ProtoFactory.h"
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

/// What the windows of the monster mode do alike. Whatever takes an element does nothing for a missing one.
namespace PVEUtil {

template <class T>
T* Find(const SceneObject& parent, std::string_view path) {
    const Transform* child = parent.GetTransform().Find(path);
    return child ? child->Object().GetComponent<T>() : nullptr;
}

template <class... Arguments>
void Write(const Ref<Label>& label, std::string_view format, const Arguments&... arguments) {
    if (label) label->SetTextFormat(format, arguments...);
}
void WriteLocalized(const Ref<Label>& label, const std::string& key, const std::string& file);
/// The first so many are shown, the others hidden.
void ShowFirst(std::span<const Ref<SceneObject>> objects, int64_t count);
/// Hides by moving out of view.
void Park(const Ref<SceneObject>& object, bool parked);
/// Each of these three plays one and stops its opposite, which would else have the last word.
void PlayInstead(const Ref<PlayableDirector>& played, const Ref<PlayableDirector>& stopped);
void Open(const Ref<TimelineOperation>& clips, const PlayableDirector::Listener& onEnd = {});
void Close(const Ref<TimelineOperation>& clips, const PlayableDirector::Listener& onEnd = {});
void HideWindow(const Window& window, bool animated);
void HideCrossHair(bool hide, HideCorssType reason);
void PlaySound(int32_t clipId, bool single);

/// None until the server has told of parts.
PartsInfoComponent* Parts();
const PbProtocol::PassiveSkillInfosData* PartRow(int32_t partId);
const PbProtocol::PveInfoData* LevelRow();
int32_t PlayerIndex();
bool IsPaused();

template <class Message>
void SendToBattle(int32_t messageId, const Message& message) {
    auto pooled = ProtoFactory::Get<Message>();
    *pooled = message;
    NetManager::Instance().SendMessage(messageId, std::move(pooled), PbProtocol::BattleService);
}
/// Answers the offer of that stamp.
void SendChoice(int32_t chooseType, int64_t timeStamp, int32_t partId);
/// Unless the scripts refuse: tells the battle service, and has them show the advert for that reward.
void WatchRewardAd(int32_t sourceType, const ScriptValue& reward);
/// The same for all parts of the open offer.
void WatchAdForAllParts();

}  // namespace PVEUtil

}  // namespace Quillory
