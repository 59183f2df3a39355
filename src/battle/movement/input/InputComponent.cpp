#include "battle/movement/input/InputComponent.h"

#include "core/events/RaiseEvent.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/pointer/PointerInput.h"
#include "ui/framework/listeners/MyJoystick.h"
#include "ui/framework/visibility/UIGameObjectExt.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

void InputComponent::Reactivate(Entity&) {
    InitThirdPersonController();
    SetThirdPersonController();
}

void InputComponent::InitThirdPersonController() {
    _thirdPersonbj = PooledObject(_prefabTPCRelativePath);
    if (!_thirdPersonbj) return;
    _thirdPersonbj->SetName("ThirdPersonController");
    // Show the stick again, because it may have been hidden when it was returned to its pool.
    ShowOrHideController(true);
    _thirdPersonbj->GetTransform().SetLocalPose({}, {}, Vector3::One());
    if (auto* canvas = _thirdPersonbj->GetComponent<Canvas>()) {
        canvas->SetSortingOrder(1);
        // Let the UI camera draw the stick, so that it disappears together with the windows, for example during the
        // cutscene that introduces a boss.
        canvas->SetWorldCamera(UIManager::UICamera());
    }
    // Hide the stick while the application is paused.
    mEvents.Listen(Quillory_ECS_UI_OnApplicationPause, Bind<&InputComponent::RegisterEvent>(this));
}

void InputComponent::SetThirdPersonController() {
    leftJoystick = _thirdPersonbj ? _thirdPersonbj->GetComponentInChildren<MyJoystick>(/*withInactive=*/true) : nullptr;
    if (!leftJoystick) return;
    ActivateJoystick(true);
    // `tmpDir` is the stick's current direction.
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
    // Make an inactive stick invisible, for example during the opening sequence. Otherwise it would look broken.
    leftJoystick->Object().GetOrAddComponent<CanvasGroup>().SetAlpha(on ? 1 : 0);
}

void InputComponent::TakeOverFinger() {
    if (leftJoystick) PointerInput::PressAgain(leftJoystick->Object());
}

void InputComponent::InternalDestroy() {
    if (leftJoystick) leftJoystick->OnUp(false);
    // Hide the stick before it returns to its pool. Otherwise it would keep catching touches that are meant for the
    // next one.
    ShowOrHideController(false);
}

REGISTER_ENTITY_COMPONENT(InputComponent)

}  // namespace Quillory
