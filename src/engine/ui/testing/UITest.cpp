/*
 * Prepares a canvas on a screen of fixed size, and fills it with objects made from JSON. Lookups
 * by path start at the canvas, and `Covers` converts an object's rectangle from canvas space to
 * the screen before comparing it.
 */
#include "engine/ui/testing/UITest.h"

#include "engine/application/Screen.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/pointer/GraphicRaycaster.h"

namespace Quillory {

UITest::UITest() : canvas(SceneObject::Create("Canvas").AddComponent<Canvas>()) {
    Screen::SetSize(1920, 1080);
    canvas.Object().AddComponent<CanvasScaler>();
    canvas.Object().AddComponent<GraphicRaycaster>();
}

SceneObject& UITest::Make(std::string_view json) {
    SceneObject& object =
        need(ObjectTemplate::Parse(json, "test").get(), "template").Instantiate(&canvas.GetTransform());
    // "Shop(Clone)" becomes "Shop". Without the suffix, `rfind` returns `npos` and the whole name
    // is kept.
    object.SetName(object.Name().substr(0, object.Name().rfind("(Clone)")));
    return object;
}

SceneObject& UITest::ObjectAt(std::string_view path) const {
    return need(canvas.GetTransform().Find(path), "object at the path").Object();
}

::testing::AssertionResult UITest::Covers(std::string_view path, const Rect& pixels) const {
    const Rect covered = canvas.ToScreen(At<RectTransform>(path).RectIn(canvas.GetTransform()));
    // Errors in position and size are added, so 0.03 in each already fails.
    if (Distance(covered.Min(), pixels.Min()) + Distance(covered.Size(), pixels.Size()) < 0.05f) {
        return ::testing::AssertionSuccess();
    }
    return ::testing::AssertionFailure() << Format("{0} covers {1}, {2}, {3} x {4}", path, covered.x, covered.y,
                                                   covered.width, covered.height);
}

}  // namespace Quillory
