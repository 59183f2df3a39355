#include "battle/GameCoreUtil.h"
#include "battle/match/SceneInfoComponent.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/math/Random.h"
#include "engine/scene/ComponentClass.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "render/audio/AudioManager.h"
#include "render/effects/TimelineOperation.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

class InGamePVETargetView final : public PVEView {
public:
    Ref<TimelineOperation> anim;
    /// Seconds.
    float StayTime = 0;
    Ref<Label> targetText, title;

    FIELDS(InGamePVETargetView, anim, StayTime, targetText, title)
};

/// Tells the level's name and goal for a while, and chooses its music.
class InGamePVETargetWindow final : public Window {
    void OnCreateView(const ScriptValues&) override { _view = &PVEUtil::CreateViewOf<InGamePVETargetView>(*this); }

    void OnShow(const ScriptValues&) override {
        const SceneInfoComponent* scene = GameCoreUtil::GetSceneInfo();
        if (!scene || !_view) return;
        if (const auto* level = PVEUtil::LevelRow()) {
            PVEUtil::WriteLocalized(_view->targetText, level->PVE_opening_text, "Common");
            PVEUtil::WriteLocalized(_view->title, level->name, "Common");
        }
        if (scene->gameModeInfosData) PlayBGM(*scene->gameModeInfosData);
        if (auto* routines = Manager::Get<CoroutineManager>()) routines->StartCoroutine(UpdateAnimation());
        mEvents.Listen(Quillory_ECS_UI_CloseOpenShowUI, Bind<&InGamePVETargetWindow::_onEventHandler>(this));
    }

    void OnHide() override { mEvents.Clear(); }
    void OnCloseView() override { _view = nullptr; }

    /// Only records it: the audio manager starts it later.
    static void PlayBGM(const PbProtocol::GameModeInfosData& mode) {
        const auto pieces = ValuesOf(mode.musicID);
        const int32_t piece = pieces.empty() ? 0 : pieces[Random::Range(0, static_cast<int32_t>(pieces.size()))];
        if (auto* audio = Manager::Get<AudioManager>(); audio && piece != 0) audio->PlayReconectMusicByClipID(piece);
    }

    Routine UpdateAnimation() {
        if (HudUtil::IsReconnect()) co_return;
        PVEUtil::Open(_view->anim);
        co_await Seconds{_view->StayTime};
        if (_view) PVEUtil::Close(_view->anim);
    }

    void _onEventHandler(const Event&) { PVEUtil::HideWindow(*this, true); }

    Ref<InGamePVETargetView> _view;
};

REGISTER_COMPONENT(InGamePVETargetView)
REGISTER_WINDOW(InGamePVETargetWindow)

}  // namespace Quillory
