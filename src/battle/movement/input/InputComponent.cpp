#include "battle/movement/input/InputComponent.h"

#include "core/events/RaiseEvent.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/framework/listeners/MyJoystick.h"
#include "ui/framework/visibility/UIGameObjectExt.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

void InputComponent::Reactivate(Entity&) {
    InitThirdPersonController();
    SetThirdPersonController();
}

void InputComponent::InitThirdPersonController() {
    _thirdPersonbj = LentObject(_prefabTPCRelativePath);
    if (!_thirdPersonbj) return;
    _thirdPersonbj->SetName("ThirdPersonController");
    // Its last user may have left it hidden.
    ShowOrHideController(true);
    _thirdPersonbj->GetTransform().SetLocalPose({}, {}, Vector3::One());
    if (auto* canvas = _thirdPersonbj->GetComponent<Canvas>()) {
        canvas->SetSortingOrder(1);
        // Out of sight together with the windows, as during a boss's entrance.
        canvas->SetWorldCamera(UIManager::UICamera());
    }
    mEvents.Listen(Quillory_ECS_UI_OnApplicationPause, Bind<&InputComponent::RegisterEvent>(this));
}

// All of these callbacks end when the component leaves its entity.
void InputComponent::SetThirdPersonController() {
    leftJoystick = _thirdPersonbj ? _thirdPersonbj->GetComponentInChildren<MyJoystick>(true) : nullptr;
    if (!leftJoystick) return;
    ActivateJoystick(true);
    leftJoystick->OnDragEvent = {this, [this](Vector2 direction) { tmpDir = direction; }};
    leftJoystick->OnUpEvent = {this, [this] { tmpDir = {}; }};
    leftJoystick->onTouchStart.AddListener({this, [] {
                                                RaiseEvent(Quillory_ECS_UI_ClosePhraseMenu);
                                                RaiseEvent(Quillory_ECS_UI_OnTouchStart);
                                            }});
    leftJoystick->onTouchUp.AddListener({this, [] { RaiseEvent(Quillory_ECS_UI_OnTouchUp); }});
}

void InputComponent::RegisterEvent(const Event& event) {
    if (event.evtParam) ShowOrHideController(!event.evtParam->bParam);
}

void InputComponent::ShowOrHideController(bool show) {
    if (!_thirdPersonbj) return;
    UIGameObjectExt::SetActiveExt(*_thirdPersonbj, show);
    tmpDir = {};
}

void InputComponent::ActivateJoystick(bool on) {
    if (!leftJoystick) return;
    leftJoystick->Activate(on);
    // A dead stick in view, as during the opening, would look broken.
    leftJoystick->Object().GetOrAddComponent<CanvasGroup>().SetAlpha(on ? 1 : 0);
}

void InputComponent::InternalDestroy() {
    if (leftJoystick) leftJoystick->OnUp(false);
    // In its pool it would go on taking the touches meant for the next stick.
    ShowOrHideController(false);
}

REGISTER_ENTITY_COMPONENT(InputComponent)

}  // namespace Quillory
