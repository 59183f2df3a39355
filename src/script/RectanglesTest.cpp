/*
 * Opens a small window from JSON and runs short scripts on its elements, comparing the text that
 * `Eval` returns. The constructor stores three elements in the script variables `box`, `far` and
 * `place`, which the tests then share with all their scripts. Each test gets a new fixture and so
 * a new window, but within a test the changes add up: a later script sees the positions, parents
 * and scales that an earlier one has left behind.
 */
#include "engine/ui/CanvasGroup.h"
#include "ui/framework/testing/WindowTest.h"

namespace Quillory {

/// Tests how scripts use the `RectTransform` of a UI element. For scripts, it is the same object as the `Transform`.
class RectanglesTest : public WindowTest {
protected:
    RectanglesTest() {
        // "Place" has no "rect", which makes it the plain `Transform` among the three. "B" starts
        // inactive so that a test can see it being activated, and "Box" has the components that
        // the canvas group and animator functions are called for.
        Open(R"({"name": "Box", "rect": {"at": [10, 20], "size": [200, 100]}, "CanvasGroup": {}, "Animator": {},
                 "children": [{"name": "A", "rect": {"size": [50, 40]}}, {"name": "B", "active": false}]},
                {"name": "Far", "rect": {"at": [300, 0]}, "scale": [2, 2, 2]}, {"name": "Place", "CommonTable": {}})");
        Eval("box, far = Get('Box', 'RectTransform'), Get('Far', 'RectTransform') place = Get('Place', 'Transform')");
    }
};

TEST_F(RectanglesTest, TransformAndRectangleShareMembers) {
    // `box` is at (10, 20), and its size is 200 x 100. Its child "A" has a size of 50 x 40.
    ExpectValues({{"box == box.gameObject.transform", "true"},
                  {"box == box.transform", "true"},
                  {"box.sizeDelta.x", "200"},
                  {"box.transform.anchoredPosition.y", "20"},
                  {"box.localPosition.x", "10"},
                  {"box.parent:Find('Box/A').size.y", "40"},
                  {"box.enabled", "true"},
                  {"Util.GetFullPath(box):match('W/Box$')", "W/Box"}});
    // Each value is written through one of the two names and read back through the other: `pivot`
    // through `box.transform` and then `box`, `localScale` the other way round.
    Eval("box.transform.pivot = Vector2.New(0, 0) box.localScale = Vector3.New(3, 3, 3)");
    ExpectValues({{"box.pivot.x", "0"}, {"box.transform.localScale.y", "3"}});
    // The object must also stay equal to `box` after being stored in a component's field as a
    // `Transform` and read back.
    EXPECT_EQ(Eval("local list = Get('Place', 'CommonTable') list.m_content = box.gameObject.transform "
                   "return list.m_content == box"),
              "true");
}

TEST_F(RectanglesTest, PlainTransformHasNoRectangle) {
    ExpectValues({{"place.sizeDelta", "nil"},
                  {"place.enabled", "nil"},
                  {"place:GetComponent('RectTransform')", "nil"},
                  {"Util.GetSizeDeltaWidth(place)", "0"}});
    // Reading a missing member gives nil, as above, but assigning to it raises an error.
    EXPECT_EQ(Eval("place.sizeDelta = Vector2.New(1, 1)"), "Eval:1: Transform.sizeDelta: there is no such field");
    // Unlike `GetSizeDeltaWidth`, which returns 0 for a plain `Transform`, this function insists
    // on a `RectTransform`.
    EXPECT_EQ(Eval("local y = Util.GetAnchoredPositionY(place)"),
              "Eval:1: Util.GetAnchoredPositionY: argument 1: RectTransform expected, got Transform");
}

TEST_F(RectanglesTest, TransformFunctionsAcceptRectangles) {
    // The order of the cases matters. The sort order can only be read between `AddCanvas` and
    // `RemoveCanvas`. The last two cases belong together: "A" moves from `box` to `far`, which
    // leaves `box` with "B" alone, and then moves back, so that `childCount` is 2 again. Child
    // indexes start at 0, so `GetChild(1)` is "B".
    const std::pair<const char*, const char*> cases[] = {
        {"Util.ForceRebuildLayoutImmediate(box) Util.ForceRebuildAllLayoutImmediate(box) return true", "true"},
        {"Util.SetSiblingIndex(box, 2) return box.parent:GetChild(2) == box", "true"},
        {"Util.AddCanvas(box, 7) return Util.GetCanvasSortOrder(box)", "7"},
        {"Util.SetCanvasSortOrder(box, 9) return Util.GetCanvasSortOrder(box)", "9"},
        {"Util.RemoveCanvas(box) Util.SetCanvasScaler(box, far) return true", "true"},
        {"Util.SetCanvasGroupAlpha(box, 0.5) return box:GetComponent('CanvasGroup').alpha", "0.5"},
        {"Util.SetRectTransformLocalPos(box, Vector3.New(5, 6)) return box.anchoredPosition.x", "5"},
        {"Util.ActiveAllChidren(box, true) return box:GetChild(1).gameObject.activeSelf", "true"},
        {"Util.SetLocalRotation(box, 0, 0, 90) return box.eulerAngles.z > 89", "true"},
        {"Util.SetAnimatorInteger(box, 'none', 1) return Util.PlayUIAnim(box, 'none')", "0"},
        {"Util.SetLayerAndAllChildren(box, 9) return box:GetChild(0).gameObject.layer", "9"},
        {"box:GetChild(0):SetParent(far) return far:GetChild(0).name", "A"},
        {"Util.SetRectParent(far:GetChild(0):GetComponent('RectTransform'), box) return box.childCount", "2"}};
    for (const auto& [code, result] : cases) EXPECT_EQ(Eval(code), result) << code;
}

TEST_F(RectanglesTest, TweensMoveRectangles) {
    // Each pair holds the code that starts a tween and the check for its end. The two scale tweens
    // end at 3 and then 4, so the second can't pass just because of the scale that the first has
    // left.
    const std::pair<const char*, const char*> cases[] = {
        {"Util.PlayMoveTween(box, far.position, 0.1)", "return Util.IsSimilarity(box.position, far.position)"},
        {"Util.PlayMoveTweenAndEnableButton({far}, {box}, 0.1, function() ended = true end)",
         "return ended and far.localScale == box.localScale"},
        {"Util.PlayTransformTween(box, Vector3.New(), Vector3.New(), Vector3.New(3, 3, 3), 0.1)",
         "return box.localScale.x == 3"},
        {"Util.DoScaleTween(box, Vector3.New(4, 4, 4), 0.1)", "return box.localScale.x == 4"},
        {"turn = Util.RotateTo(box, Vector3.New(0, 0, 45), 0.1)", "return math.abs(box.eulerAngles.z - 45) < 0.1"}};
    for (const auto& [code, done] : cases) {
        // Starting a tween must give neither a result nor an error, as both would appear as text.
        EXPECT_EQ(Eval(code), "");
        // The 20 frames have to cover the 0.1 seconds of a tween, so a frame must last at least 5
        // ms.
        RunFrames(20);
        EXPECT_EQ(Eval(done), "true") << code;
    }
}

TEST_F(RectanglesTest, FunctionsTolerateDestroyedRectangle) {
    Eval("object = box.gameObject Util.DestroyImmediate(object)");
    // The variable still refers to the destroyed element and isn't nil, so scripts need `IsNull`
    // to notice.
    EXPECT_EQ(Eval("return IsNull(box)"), "true");
    const std::pair<const char*, const char*> calls[] = {{"GetSizeDeltaWidth(gone)", "0"},
                                                         {"GetSizeDeltaHeight(gone)", "0"},
                                                         {"GetGridSpace(gone)", "0"},
                                                         {"GetGridPadding(gone, 'left')", "0"},
                                                         {"SetGridLayoutConstraintCount(gone, 1)", ""}};
    // Runs every call twice, with the destroyed transform and with its destroyed game object.
    for (const std::string gone : {"box", "object"}) {
        Eval("gone = " + gone);
        for (const auto& [call, result] : calls)
            EXPECT_EQ(Eval(std::string("return Util.") + call), result) << gone << ": " << call;
    }
    EXPECT_EQ(Eval("Util.PlayTimelineOperation(object, 1) Util.ReleaseTargettexture(object) "
                   "Util.PlayDirector(object) Util.StopDirector(object)"),
              "");
    // Reading a member directly is stricter than the functions above: it raises an error instead
    // of returning 0.
    EXPECT_EQ(Eval("return box.sizeDelta"), "Eval:1: Transform.sizeDelta: Transform is gone");
}

}  // namespace Quillory
