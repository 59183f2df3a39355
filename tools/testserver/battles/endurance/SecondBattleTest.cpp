#include <set>

#include "battle/weapons/WeaponComponent.h"
#include "battle/weapons/WeaponReloadComponent.h"
#include "battle/weapons/camera/CameraHelper.h"
#include "engine/render/Camera.h"
#include "engine/ui/testing/UIDriver.h"
#include "testserver/battles/endurance/Endurance.h"

namespace Quillory {
namespace {

using ::testing::ContainerEq;

class SecondBattleTest : public EnduranceTest {
protected:
    /// Everything that is active, with its size; what the pools have parked lies far below.
    static void Look(const Transform& place, const std::string& path, std::multiset<std::string>& seen) {
        const SceneObject& object = place.Object();
        if (!object.ActiveInHierarchy() || place.Position().y < -1000) return;
        const std::string own = path + "/" + object.Name();
        seen.insert(Format("{0} {1}", own, std::lround(place.LocalScale().x * 100)));
        for (const Transform* child : place.Children()) Look(*child, own, seen);
    }

    static std::multiset<std::string> Seen() {
        std::multiset<std::string> seen;
        for (const SceneObject* root : SceneObject::Roots()) Look(root->GetTransform(), "", seen);
        const Camera& camera = need(Camera::Main(), "camera");
        const CameraHelper& rig = need(camera.GetComponent<CameraHelper>(), "rig");
        seen.insert(Format("view {0} {1} {2} {3}", camera.fieldOfView, camera.cullingMask, rig.cameraDist,
                           rig.cameraAnimDisOffset));
        const GameEntity& player = LocalPlayer();
        seen.insert(Format("weapon {0} {1} {2}", player.weaponComponent()->enable, player.weaponComponent()->isFiring,
                           player.weaponReloadComponent()->remainCount()));
        return seen;
    }

    UIDriver ui{[this] { RunFrames(1); }};
};

TEST_F(SecondBattleTest, IsAsTheFirstWhateverWasLeftUnfinished) {
    // The tutorial's rifle, which has a scope.
    server.options.weaponSkin = 3000101;
    const std::pair<const char*, std::vector<const char*>> battles[] = {
        {"range", {"Skills/SkillBtn", "FireButton", "ReloadBtn"}},
        {"mode1", {"Skills/SkillBtn", "FireButton", "ZoomBtn"}}};
    for (const auto& [name, buttons] : battles) {
        SCOPED_TRACE(name);
        std::multiset<std::string> first;
        for (const char* held : buttons) {
            ASSERT_TRUE(EnterBattle(name));
            Play(2);
            if (first.empty()) first = Seen();
            else EXPECT_THAT(Seen(), ContainerEq(first));
            ASSERT_TRUE(ui.Press(std::string("IngameBaseWindow/DynamicRoot/") + held));
            Play(0.4f);
            ASSERT_TRUE(LeaveBattle());
            ui.Release();
        }
    }
}

}  // namespace
}  // namespace Quillory
