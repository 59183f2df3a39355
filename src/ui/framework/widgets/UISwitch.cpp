#include "ui/framework/widgets/UISwitch.h"

#include "engine/scene/ComponentClass.h"
#include "ui/framework/UIServices.h"
#include "ui/framework/listeners/EventTriggerListener.h"
#include "ui/framework/visibility/Visibility.h"

namespace Quillory {

void UISwitch::Awake() {
    // Show the side that is selected initially. This has to be forced, because the selection doesn't change.
    SetSelect(m_CurrentSelectLeft, /*isForce=*/true);

    for (const bool left : {true, false}) {
        const auto select = [this, left](SceneObject&) {
            if (m_Active) SetSelect(left, /*isForce=*/false);
        };
        SceneObject& target = left ? *m_LeftSelectTarget : *m_RightSelectTarget;
        EventTriggerListener::Get(target).onClick.AddListener({this, select});
    }
}

void UISwitch::SetActive(bool active) {
    m_Active = active;
    SetActiveExt(m_DisableContent.Get(), !active);
}

void UISwitch::SetSelect(bool isLeft, bool isForce) {
    if (!isForce && isLeft == m_CurrentSelectLeft) return;
    Runtime::State<UIServices>().playSound(audioID);
    m_CurrentSelectLeft = isLeft;
    SetActiveExt(m_LeftActContent.Get(), isLeft);
    SetActiveExt(m_LeftDeactContent.Get(), !isLeft);
    SetActiveExt(m_RightActContent.Get(), !isLeft);
    SetActiveExt(m_RightDeactContent.Get(), isLeft);
    m_SelectChangeCallback.Invoke(isLeft);
}

REGISTER_COMPONENT(UISwitch)

}  // namespace Quillory
