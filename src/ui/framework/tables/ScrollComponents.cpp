#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

namespace {

/// Runs routines for an object that is switched off.
class StandInRunner final : public Component {};

Component* OutsideRunner() {
    if (auto* runner = Manager::Get<CoroutineManager>()) return runner;
    SceneObject* host = SceneObject::Find("EventSystem");
    if (!host) return nullptr;
    auto* any = host->GetComponent<Component>();
    return any ? any : &host->AddComponent<StandInRunner>();
}

}  // namespace

/// Hides its scroll view for a moment at the start, then shows its top left, or with `revert` its bottom right.
class WaitResetScrollRectPos final : public Component {
public:
    float waitSeconds = 0.1f;
    bool revert = false;

    FIELDS(WaitResetScrollRectPos, waitSeconds, revert)

private:
    void Start() override {
        Component* runner = OutsideRunner();
        if (!runner) return;
        Object().SetActive(false);
        runner->StartCoroutine(ShowLater());
    }

    Routine ShowLater() {
        co_await Seconds{waitSeconds};
        Object().SetActive(true);
        auto* view = GetComponent<ScrollRect>();
        if (view && view->vertical) view->SetNormalizedPosition(Axis::Vertical, revert ? 0 : 1);
        if (view && view->horizontal) view->SetNormalizedPosition(Axis::Horizontal, revert ? 1 : 0);
    }
};

/// Shows the top right of its scroll view, a frame after the start.
class AutoScrollToTop final : public Component {
    void Start() override { StartCoroutine(ScrollLater()); }

    Routine ScrollLater() {
        co_await NextFrame{};
        if (auto* scrollRect = GetComponent<ScrollRect>()) scrollRect->SetNormalizedPosition({1, 1});
    }
};

/// Scrolls up and down by itself, except while it is pressed.
class ScrollRectAutoMove final : public Component, public IPointerDownHandler, public IPointerUpHandler {
public:
    Ref<ScrollRect> scrollRect;
    bool verticalMove = true;
    /// Seconds for one way.
    float duration = 3;
    bool execuate = true;

    FIELDS(ScrollRectAutoMove, scrollRect, verticalMove, duration, execuate)

    void OnPointerDown(PointerEventData&) override { execuate = false; }
    void OnPointerUp(PointerEventData&) override { execuate = true; }

private:
    void Start() override {
        if (!scrollRect) scrollRect = GetComponent<ScrollRect>();
    }

    void Update() override {
        if (!execuate || !verticalMove || !scrollRect) return;
        const double lap = std::fmod(double(Time::RealtimeSinceStartup()) / duration, 2);
        scrollRect->SetNormalizedPosition(Axis::Vertical, static_cast<float>(1 - std::abs(lap - 1)));
    }
};

/// An unseen catcher of drags, as large as its parent.
class ScrollViewDragger final : public UIBehaviour {
    void Start() override {
        const RectTransform* parent = Rectangle().Parent();
        if (!parent) return;
        GetTransform().SetLocalPosition({});
        Rectangle().SetSize(Axis::Horizontal, parent->Size().x);
        Rectangle().SetSize(Axis::Vertical, parent->Size().y);
        if (auto* image = GetComponent<Image>()) image->SetColor({0, 0, 0, 0});
    }
};

REGISTER_COMPONENT(WaitResetScrollRectPos)
REGISTER_COMPONENT(AutoScrollToTop)
REGISTER_COMPONENT(ScrollRectAutoMove)
REGISTER_COMPONENT(ScrollViewDragger)

}  // namespace Quillory
