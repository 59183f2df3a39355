#include "battle/BattleHelpers.h"
#include "battle/match/SceneInfoComponent.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/math/Random.h"
#include "engine/scene/ComponentClass.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "render/audio/AudioManager.h"
#include "render/effects/TimelineOperation.h"
#include "ui/hud/common/EventReactions.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Playback.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

class InGamePVETargetView final : public PVEView {
public:
    Ref<TimelineOperation> anim;
    /// Seconds for which the texts are visible.
    float StayTime = 0;
    Ref<Label> targetText, title;

    FIELDS(InGamePVETargetView, anim, StayTime, targetText, title)
};

/// Shows the level's name and goal for a few seconds, and chooses the music.
class InGamePVETargetWindow final : public HostWindow<InGamePVETargetView> {
    void Attach(const ScriptValues&) override {
        const SceneInfoComponent* scene = GetSceneInfo();
        if (!scene) return;
        if (const auto* level = PVEUtil::LevelRow()) {
            HudUtil::WriteLocalized(m_View->targetText, level->PVE_opening_text, "Common");
            HudUtil::WriteLocalized(m_View->title, level->name, "Common");
        }
        if (scene->gameModeInfosData) PlayBGM(*scene->gameModeInfosData);
        if (auto* routines = Manager::Get<CoroutineManager>()) routines->StartCoroutine(UpdateAnimation());
        mEvents.Listen(Quillory_ECS_UI_CloseOpenShowUI, Bind<&InGamePVETargetWindow::_onEventHandler>(this));
    }

    /// Only selects the music, which the audio manager starts later.
    static void PlayBGM(const PbProtocol::GameModeInfosData& mode) {
        const auto pieces = ValuesOf(mode.musicID);
        const int32_t piece = pieces.empty() ? 0 : pieces[Random::Range(0, static_cast<int32_t>(pieces.size()))];
        if (auto* audio = Manager::Get<AudioManager>(); audio && piece != 0) audio->PlayReconectMusicByClipID(piece);
    }

    Routine UpdateAnimation() {
        if (IsReconnect()) co_return;
        HudUtil::PlayOpenAnimation(m_View->anim);
        co_await Seconds{m_View->StayTime};
        if (m_View) HudUtil::PlayCloseAnimation(m_View->anim);
    }

    void _onEventHandler(const Event&) { HudUtil::HideWindow(*this, true); }
};

REGISTER_COMPONENT(InGamePVETargetView)
REGISTER_WINDOW(InGamePVETargetWindow)

}  // namespace Quillory
