/*
 * Packs real content of the sample game and checks it in the running engine. Each test first calls
 * StartWith, which copies the files, packs them and starts the assets, so that they can be loaded.
 * One test drives the hero's animator through a sequence of parameter changes. The other loads
 * maps one at a time and checks paths, surrounding walls and a free lane between the goals.
 */
#include <filesystem>

#include "../testing/PackTest.h"
#include "engine/animation/Animator.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"

namespace Quillory {

/// Tests what docs/sample.md says about the sample game's models.
class SampleArtTest : public PackTest {
protected:
    // Paths are files or whole folders below "content/" in the working directory. Pass each file
    // only once per test, because copying onto an existing file throws.
    void StartWith(std::initializer_list<std::string> paths) {
        for (const std::string& path : paths) {
            std::filesystem::create_directories(std::filesystem::path(mContent + path).parent_path());
            std::filesystem::copy("content/" + path, mContent + path, std::filesystem::copy_options::recursive);
        }
        PackAll();
        StartAssets();
    }

    std::vector<Ref<SceneObject>> LoadMap(const std::string& name) {
        auto roots = AssetRef<SceneTemplate>("Data/Map/" + name)->Instantiate();
        TakeErrors();  // The packer doesn't know the game's components.
        return roots;
    }

    struct Landmark {
        const char* name;
        Vector3 position;
    };
    static void ExpectPathsFromFirstToAll(const std::vector<Landmark>& landmarks) {
        for (const Landmark& landmark : landmarks) {
            NavPath path;
            Navigation::CalculatePath(landmarks[0].position, landmark.position, {}, path);
            // A failed ASSERT only leaves this function, so the caller still goes on to check the
            // walls.
            ASSERT_EQ(path.status, NavPathStatus::Complete) << landmark.name;
            // Height counts too: a path that ended on the ground below the terrace, which is at
            // 1.5, would be too far away.
            EXPECT_LT(Distance(path.corners.back(), landmark.position), 0.3f) << landmark.name;
        }
    }
    /// In each direction, there must be a wall that is so high that nobody can jump over it.
    static void ExpectHighWallsAround(const Vector3& position) {
        // Tries 120 directions, 3 degrees apart. The ray at height 1 finds openings near the
        // floor, and the one at 25 finds walls that are too low. Both must hit scenery within 80
        // units.
        for (float yaw = 0; yaw < 360; yaw += 3) {
            for (const float height : {1.0f, 25.0f}) {
                const Vector3 direction = Quaternion::Euler(0, yaw, 0) * Vector3::Forward();
                ASSERT_TRUE(
                    Physics::Raycast(position + Vector3{0, height, 0}, direction, 80, {.layers = Layers::Scenery()}));
            }
        }
    }
};

TEST_F(SampleArtTest, HeroFollowsAnimationParametersAndAimsForward) {
    StartWith({"Model/Palette.shapes", "Model/Hero.model", "Anim/Hero.controller"});
    SceneObject& hero = Make("Model/Hero");
    Animator& animator = hero.AddComponent<Animator>();
    animator.SetController(AssetPaths::Load<AnimatorController>("Anim/Hero"));
    const Transform& grip = need(hero.GetTransform().Find("Root/Hips/Spine/Chest/ArmR/ForeR/HandR/WeaponR"), "grip");
    // The game sets these parameters, and "Hero.controller" determines the animations. "Jump" is 1 in the air, and
    // "Grenade" while the player aims. "Appear" and "Hurt1" play short animations that have ended when they are
    // checked. "ShowUp" is set when the hero receives an exoskeleton, and must not affect the other animations.
    struct Step {
        const char* parameter;
        float value;
        const char *body, *arms;
        bool aims = true;
    };
    // The order matters, because a parameter keeps its value until a later row changes it. AxisX
    // is still -1 when AxisZ drops to 0, so the body goes to "side" and not to "idle". Dead is set
    // while Reload is still 1, and must override it on the arms. Reload is cleared before Dead, so
    // the last row expects no arm animation.
    const Step steps[] = {{"ShowUp", 1, "idle", "NoAnimation"},
                          {"AxisZ", 1, "run", "NoAnimation"},
                          {"AxisX", -1, "run", "NoAnimation"},
                          {"Fir", 1, "run", "atk"},
                          {"AxisZ", 0, "side", "atk"},
                          {"Fir", 0, "side", "NoAnimation"},
                          {"AxisZ", -1, "run", "NoAnimation"},
                          {"AxisZ", 0, "side", "NoAnimation"},
                          {"AxisX", 0, "idle", "NoAnimation"},
                          {"Jump", 1, "jump02", "NoAnimation"},
                          {"Jump", 2, "idle", "NoAnimation"},
                          {"Grenade", 1, "idle", "wind"},
                          {"Grenade", 2, "idle", "NoAnimation"},
                          {"Appear", 1, "idle", "NoAnimation"},
                          {"Hurt1", 1, "idle", "NoAnimation"},
                          {"Reload", 1, "idle", "reload", false},
                          {"Dead", 1, "dead", "NoAnimation", false},
                          {"Reload", 0, "dead", "NoAnimation", false},
                          {"Dead", 0, "idle", "NoAnimation"}};
    for (const Step& step : steps) {
        SCOPED_TRACE(Format("{0} = {1}", step.parameter, step.value));
        animator.SetFloat(step.parameter, step.value);
        RunFrames(30);  // Enough for any transition.
        EXPECT_TRUE(animator.GetCurrentAnimatorStateInfo(0).IsName(step.body));
        EXPECT_TRUE(animator.GetCurrentAnimatorStateInfo(1).IsName(step.arms));
        // Compares both ways: while the hero reloads or is dead, the grip must point at least 10
        // degrees away from forward.
        EXPECT_EQ(Angle(grip.Forward(), Vector3::Forward()) < 10, step.aims);
    }
}

TEST_F(SampleArtTest, ScenesAreEnclosedAndLandmarksCanBeReached) {
    StartWith({"Model", "Prefab/Game", "Prefab/GFX", "Data/Map"});
    // The first entry of each list is special: paths start there, and the walls are checked around
    // it.
    const std::vector<Landmark> arena = {{"start of the blue team", {-29, 0, -8}},
                                         {"start of the orange team", {29, 0, 8}},
                                         {"goal", {33, 0, 0}},
                                         {"terrace", {3.5f, 1.5f, 19}},
                                         {"other terrace", {-3.5f, 1.5f, -19}},
                                         {"pick-up in the middle", {0, 0, 10}},
                                         {"pick-up at the side", {21, 0, 10}},
                                         {"pick-up at the other side", {21, 0, -10}}};
    const std::vector<Landmark> yard = {{"wall behind the start", {0, 0, -19}},
                                        {"targets", {0, 0, 22}},
                                        {"corner of the free area", {10, 0, -18}},
                                        {"opposite corner", {-10, 0, 6}}};
    const std::vector<Landmark> cave = {{"start", {0, 0, -7}},
                                        {"spawn point of monsters", {0, 0, 21}},
                                        {"second spawn point", {21, 0, 0}},
                                        {"third spawn point", {-21, 0, 0}}};
    for (const auto& [name, landmarks] : {std::pair("Arena", arena), {"Yard", yard}, {"Cave", cave}}) {
        SCOPED_TRACE(name);
        const auto roots = LoadMap(name);
        ExpectPathsFromFirstToAll(landmarks);
        ExpectHighWallsAround(landmarks[0].position);
        // The map must be gone before the next one is loaded, or its walls could stop rays that
        // should find a gap.
        for (const Ref<SceneObject>& root : roots) root->DestroyImmediate();
    }

    // The loop has destroyed its arena, so load it again for the last check.
    LoadMap("Arena");
    // Checks nine parallel lines. EXPECT lets the loop go on after a blocked one, so that each of
    // them is reported with its z.
    for (float z = -2; z <= 2; z += 0.5f) {
        EXPECT_FALSE(Physics::Linecast({-31, 0.3f, z}, {31, 0.3f, z}, {.layers = Layers::Mask({"Ground"})}))
            << "a ball should be able to roll from goal to goal at z = " << z;
    }
}

}  // namespace Quillory
