#include "core/lua/LuaManager.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/widgets/Button.h"
#include "ui/framework/windows/UIManager.h"
#include "ui/hud/common/HostWindow.h"
#include "ui/pve/PVEUtil.h"

namespace Quillory {

class IngamePVEOpenShowView final : public PVEView {
public:
    std::vector<Ref<PlayableDirector>> cutSceneArrayList;
    Ref<Button> m_kClickButton;

    FIELDS(IngamePVEOpenShowView, cutSceneArrayList, m_kClickButton)
};

/// Plays the cutscenes for new players, one per tap. Afterwards, scripts start a match.
class IngamePVEOpenShowWindow final : public HostWindow<IngamePVEOpenShowView> {
    void Attach(const ScriptValues&) override {
        mEvents.Listen(Quillory_ECS_UI_PvePlayUIGuide, {this, [this](const Event&) { playPlayableDirector(0); }});
        mWidgets.OnClick(m_View->m_kClickButton, Bind<&IngamePVEOpenShowWindow::onButtonClick>(this));
    }

    void Tick(float) override {
        if (!playableDirector || playableDirector->IsPlaying() || currentStepIndex < SceneCount()) return;
        playableDirector = nullptr;
        if (auto* windows = Manager::Get<UIManager>())
            windows->DestroyWindow("IngamePVEOpenShowWindow", /*auto_animation=*/true);
        if (auto* lua = Manager::Get<LuaManager>()) lua->CallFunction("LuaHelper_NewbieAutoMatch");
    }

    int32_t SceneCount() const { return static_cast<int32_t>(m_View->cutSceneArrayList.size()); }

    void playPlayableDirector(int32_t index) {
        currentStepIndex = index;
        if (playableDirector) playableDirector->Stop();
        if (index >= SceneCount())
            return Debug::LogWarning("playPlayableDirector {0} out of range , Array is {1}", index, SceneCount());
        playableDirector = m_View->cutSceneArrayList[index];
        if (playableDirector) playableDirector->Play();
        else Debug::LogWarning("playPlayableDirector {0} is null", index);
    }

    void onButtonClick() {
        if (currentStepIndex >= SceneCount()) return;
        playPlayableDirector(currentStepIndex);
        ++currentStepIndex;
    }

    /// Index of the cutscene to play at the next tap.
    int32_t currentStepIndex = 0;
    Ref<PlayableDirector> playableDirector;
};

REGISTER_COMPONENT(IngamePVEOpenShowView)
REGISTER_WINDOW(IngamePVEOpenShowWindow)

}  // namespace Quillory
