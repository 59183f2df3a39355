#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

namespace {

/// Runs coroutines on behalf of inactive objects, which can't run their own.
class CoroutineHost final : public Component {};

Component* FindCoroutineHost() {
    if (auto* runner = Manager::Get<CoroutineManager>()) return runner;
    SceneObject* host = SceneObject::Find("EventSystem");
    if (!host) return nullptr;
    auto* any = host->GetComponent<Component>();
    return any ? any : &host->AddComponent<CoroutineHost>();
}

}  // namespace

/// When first enabled, hides the scroll view on this object for `waitSeconds`. Then shows the top left of the content
/// or, if `revert` is true, the bottom right.
class WaitResetScrollRectPos final : public Component {
public:
    float waitSeconds = 0.1f;
    bool revert = false;

    FIELDS(WaitResetScrollRectPos, waitSeconds, revert)

private:
    void Start() override {
        Component* runner = FindCoroutineHost();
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

/// Scrolls the scroll view on this object to the top right, one frame after this component was first enabled.
class AutoScrollToTop final : public Component {
    void Start() override { StartCoroutine(ScrollLater()); }

    Routine ScrollLater() {
        co_await NextFrame{};
        if (auto* scrollRect = GetComponent<ScrollRect>()) scrollRect->SetNormalizedPosition({1, 1});
    }
};

/// Scrolls up and down automatically, except while it is pressed.
class ScrollRectAutoMove final : public Component, public IPointerDownHandler, public IPointerUpHandler {
public:
    Ref<ScrollRect> scrollRect;
    bool verticalMove = true;
    /// Time to scroll from one end to the other, in seconds.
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

/// An invisible area that catches drags. It is as large as its parent.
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
