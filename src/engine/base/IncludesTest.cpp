/*
 * Checks that the includes of the project follow the folder order in `kLayers`. `AllPlaces` turns
 * that list into a lookup from folder to position, and `PlaceOf` finds the position of a file from
 * its path alone. `ReadAllIncludes` scans the sources as plain text, and the tests compare the
 * position of each file with the positions of the headers that it includes. `kStillUpward` excuses
 * single pairs of files, but only from the order within a layer, and the last test fails when an
 * entry is no longer needed. The source tree is read at run time, relative to the working
 * directory.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <set>

namespace Quillory {

namespace {

/// The folders of each layer. Both layers and folders are listed from the bottom up: a file may include its own folder
/// and all folders before it. Insert a new folder after all folders that it includes.
// clang-format off
const std::vector<std::vector<std::string>> kLayers = {
    {
        "engine/base", "engine/device", "engine/math", "engine/files", "engine/application", "engine/shading",
        "engine/time", "engine/jobs", "engine/scene", "engine/content", "engine/input", "engine/render/materials",
        "engine/render", "engine/animation", "engine/physics", "engine/navigation", "engine/particles",
        "engine/ragdoll", "engine/scenery", "engine/shapes", "engine/sound", "engine/device/speaker", "engine/tween",
        "engine/timeline", "engine/ui", "engine/ui/graphics", "engine/ui/layout", "engine/ui/pointer",
        "engine/desktop", "engine/text", "engine/gui", "engine/drawing", "engine/device/gl", "engine/device/window",
        "engine/ui/widgets", "engine/ui/scroll",
    },
    {
        "core", "core/strings", "core/log", "core/collections", "core/managers", "core/lua/binding", "core/profiling",
        "core/events", "core/tasks", "core/util", "core/lua",
    },
    {
        "protocol/codec", "protocol/messages", "protocol/types", "protocol/pool", "protocol/profile",
    },
    {
        "assets/bundle", "net/sockets", "net", "platform", "platform/archive", "platform/device", "platform/http",
        "platform/probe", "platform/store", "assets", "assets/pools", "assets/loaders", "platform/telemetry",
        "ui/framework", "ui/framework/animations", "ui/framework/effects", "ui/framework/localization",
        "ui/framework/screen", "ui/framework/stages", "ui/framework/tweens", "ui/framework/visibility",
        "ui/framework/states", "ui/framework/listeners", "ui/framework/texts", "ui/framework/helpers",
        "ui/framework/tables", "ui/framework/windows", "ui/framework/guidance", "ui/framework/inputs",
        "ui/framework/scripting", "assets/update", "platform/channel", "platform/notice", "ui/framework/widgets",
    },
    {
        "render", "render/audio", "render/cameras", "render/effects", "render/paint", "render/quality",
        "render/vectorgraph",
    },
    {
        "actions/config", "actions/tree", "ecs/framework", "ecs/world", "battle/events", "battle",
        "battle/actors/state", "actions/runner", "battle/combat/skills", "battle/effects", "actions/nodes/base",
        "battle/match/scenery", "battle/movement", "battle/movement/facing", "battle/queries",
        "battle/actors/animation", "battle/actors/model", "battle/actors/ragdoll", "battle/combat/buffs",
        "battle/weapons", "battle/match", "battle/match/football", "battle/match/map", "battle/match/royale",
        "battle/actors/boards", "battle/actors/views", "battle/actors/skins", "battle/combat/pickups", "battle/crowd",
        "battle/crowd/meshpaths", "battle/crowd/spawn", "battle/movement/sync", "battle/ai", "battle/weapons/timeline",
        "battle/weapons/camera", "battle/movement/input", "battle/movement/simulation", "battle/movement/movers",
        "battle/pve", "battle/pve/orbs", "battle/weapons/bullets", "battle/combat/damage", "battle/weapons/grenades",
        "battle/match/rounds", "battle/match/loading", "battle/match/triggers", "actions/nodes/combat",
        "actions/nodes/items", "actions/nodes/motion", "actions/nodes/presentation", "battle/ai/nodes",
        "battle/pve/skills", "battle/pve/areas", "actions/nodes/flow", "battle/server", "battle/weapons/aiming",
        "actions/nodes/weapons", "actions/nodes/pve", "battle/actors/life",
    },
    {
        "ui/hud/common", "ui/hud/models", "ui/hud/views", "ui/hud/buttons", "ui/hud/device", "ui/hud/health",
        "ui/hud/phrases", "ui/hud/tips", "ui/hud/weapon", "ui/hud", "ui/hud/guide",
        "ui/battleinfo/kills", "ui/battleinfo/modes", "ui/battleinfo/modes/football", "ui/battleinfo/modes/royale",
        "ui/battleinfo/opening", "ui/battleinfo/scoreboard", "ui/battleinfo/team", "ui/battleinfo/timer",
        "ui/battleinfo/tips", "ui/pve", "ui/pve/base", "ui/pve/guard", "ui/pve/level", "ui/pve/parts", "ui/pve/skills",
        "ui/pve/wheel", "ui/battleinfo/death", "ui/battleinfo/settings",
    },
    {
        "devtools/console", "script", "devtools/testtools", "devtools/gm", "app/launch", "app",
    },
};
// clang-format on

/// Includes in the battle code that still violate the order: each header, with the files that include it. Don't add new
/// entries, and remove an entry when its include is removed.
// clang-format off
const std::map<std::string, std::set<std::string>> kStillUpward = {
    {"actions/runner/InterruptComponent.h",
     {"battle/actors/state/StateComponent.cpp"}},
    {"battle/actors/animation/AnimatorComponent.h",
     {"battle/movement/MovementHelpers.cpp"}},
    {"battle/actors/life/ActorBody.h",
     {"battle/actors/state/ActorDataComponent.cpp"}},
    {"battle/actors/life/ActorLife.h",
     {"battle/actors/state/StateSystem.cpp"}},
    {"battle/actors/life/InitialPositionComponent.h",
     {"battle/match/SceneInfoComponent.cpp"}},
    {"battle/actors/model/ActorModels.h",
     {"battle/actors/animation/AreaRandomCtrl.cpp"}},
    {"battle/actors/model/RenderTransformComponent.h",
     {"battle/movement/MovementHelpers.cpp", "battle/movement/VelocityComponent.cpp",
      "battle/movement/facing/ParallelRotateSystem.cpp", "battle/queries/AimTargets.cpp"}},
    {"battle/actors/skins/ActorSkins.h",
     {"battle/match/RoomInfo.cpp"}},
    {"battle/actors/state/ActorDataComponent.h",
     {"battle/ActorHelpers.cpp", "battle/BattleHelpers.cpp"}},
    {"battle/actors/state/EntitySurvivalComponent.h",
     {"battle/FightGame.cpp"}},
    {"battle/actors/state/StateComponent.h",
     {"battle/ActorHelpers.cpp"}},
    {"battle/actors/views/ActorSoundCtrl.h",
     {"battle/actors/model/RenderTransformComponent.cpp"}},
    {"battle/actors/views/ActorView.h",
     {"battle/actors/animation/AnimatorEventListener.cpp", "battle/actors/model/RenderTransformComponent.cpp"}},
    {"battle/actors/views/ItemView.h",
     {"battle/actors/model/RenderTransformComponent.cpp"}},
    {"battle/actors/views/PVEActorView.h",
     {"battle/actors/animation/AnimatorEventListener.cpp", "battle/actors/model/RenderTransformComponent.cpp"}},
    {"battle/ai/AIContextComponent.h",
     {"battle/movement/RigibodySystem.cpp"}},
    {"battle/ai/AIUtilities.h",
     {"battle/movement/RigibodySystem.cpp"}},
    {"battle/ai/AgentComponent.h",
     {"battle/movement/RigibodySystem.cpp", "battle/weapons/InitialWeaponSystem.cpp"}},
    {"battle/ai/AgentLinkMover.h",
     {"battle/movement/TransformComponent.cpp"}},
    {"battle/combat/damage/DamageInfoComponent.h",
     {"battle/weapons/bullets/FlyingBullet.h"}},
    {"battle/crowd/AIBoidsAgentComponent.h",
     {"battle/movement/RigibodySystem.cpp"}},
    {"battle/match/SceneComponent.h",
     {"battle/actors/model/ModelLooks.cpp", "battle/actors/model/OcclusionCullingComponent.cpp",
      "battle/actors/state/ActorDataSystem.cpp", "battle/effects/OcclusionMeshRenders.cpp",
      "battle/effects/QualityLevelManager.cpp", "battle/queries/AimTargets.cpp"}},
    {"battle/match/SceneInfoComponent.h",
     {"battle/FightGame.cpp", "battle/BattleHelpers.cpp", "battle/actors/model/RenderTransformComponent.cpp",
      "battle/actors/state/ActorBattleInfoSystem.cpp", "battle/movement/MovementHelpers.cpp"}},
    {"battle/match/football/FootBallComponent.h",
     {"battle/actors/animation/FootBallAnimatorSystem.cpp"}},
    {"battle/match/loading/BattleStart.h",
     {"battle/crowd/AIAgentsFollowJobSystem.cpp", "battle/crowd/AIAnyPathUpdateSystem.cpp",
      "battle/crowd/SceneAIAgentsTransformComponent.cpp"}},
    {"battle/match/loading/InitBattleComponent.h",
     {"battle/pve/PassiveSkillEvents.cpp"}},
    {"battle/match/map/MapMarkers.h",
     {"battle/match/SceneComponent.cpp"}},
    {"battle/match/rounds/RoundStartComponent.h",
     {"battle/pve/PVE2GamePlayUtils.cpp"}},
    {"battle/match/rounds/SceneScoreComponent.h",
     {"battle/actors/state/ActorDataComponent.cpp"}},
    {"battle/match/rounds/SceneTimeComponent.h",
     {"battle/TimeManager.cpp", "battle/pve/PVE2GamePlayUtils.cpp"}},
    {"battle/movement/RigibodyComponent.h",
     {"battle/actors/state/ActorDataComponent.cpp"}},
    {"battle/movement/TransformComponent.h",
     {"battle/ActorHelpers.cpp", "battle/effects/EffectLevelManager.cpp"}},
    {"battle/movement/VelocityComponent.h",
     {"battle/actors/state/ActorDataComponent.cpp"}},
    {"battle/movement/simulation/BodyStep.h",
     {"battle/movement/RigibodySystem.cpp"}},
    {"battle/movement/simulation/ClientMoveListComponent.h",
     {"battle/movement/input/InputStateSampleSystem.cpp"}},
    {"battle/pve/PVE2Damage.h",
     {"battle/actors/ragdoll/PVE2MonsterFallingComponent.cpp"}},
    {"battle/pve/PVE2GamePlayUtils.h",
     {"battle/crowd/PVE2MassActionSystem.cpp"}},
    {"battle/pve/PVE2MonsterDataComponent.h",
     {"actions/runner/ActionV2Component.cpp"}},
    {"battle/pve/skills/PVE2ParticleBulletTrigger.h",
     {"battle/effects/EffectCtrl.cpp"}},
    {"battle/weapons/ExoskeletonComponent.h",
     {"battle/actors/animation/AnimatorSystem.cpp"}},
    {"battle/weapons/InitialWeaponComponent.h",
     {"actions/runner/ActionV2Context.cpp", "battle/PVE2GamePlayConstant.cpp",
      "battle/actors/animation/AnimatorComponent.cpp", "battle/actors/model/RenderTransformComponent.cpp",
      "battle/combat/skills/SkillResults.cpp", "battle/queries/AimTargets.cpp"}},
    {"battle/weapons/OperatorController.h",
     {"battle/GameCoreECS.cpp"}},
    {"battle/weapons/OperatorControllerNew.h",
     {"battle/GameCoreECS.cpp"}},
    {"battle/weapons/WeaponChargeComponent.h",
     {"battle/actors/state/ActorDataComponent.cpp"}},
    {"battle/weapons/WeaponComponent.h",
     {"actions/runner/ActionNotifyEvent.cpp", "battle/actors/model/RenderTransformComponent.cpp",
      "battle/actors/state/ActorDataComponent.cpp"}},
    {"battle/weapons/WeaponReloadComponent.h",
     {"battle/actors/state/ActorDataComponent.cpp"}},
    {"battle/weapons/aiming/ScreenAimingComponent.h",
     {"battle/weapons/InitialWeaponSystem.cpp", "battle/weapons/camera/CameraSystem.cpp"}},
    {"battle/weapons/aiming/WeaponCrossHairComponent.h",
     {"battle/weapons/InitialWeaponSystem.cpp"}},
    {"battle/weapons/bullets/BulletPool.h",
     {"battle/FightGame.cpp"}},
    {"battle/weapons/camera/CameraComponent.h",
     {"battle/weapons/OperatorControllerNew.cpp"}},
    {"battle/weapons/camera/CameraHelper.h",
     {"battle/match/SceneComponent.cpp", "battle/movement/facing/SmoothRotateSystem.cpp"}},
    {"battle/weapons/grenades/GrenadeComponent.h",
     {"battle/weapons/WeaponReloadComponent.cpp"}},
    {"battle/weapons/grenades/ParabolaComponent.h",
     {"battle/actors/ragdoll/PVE2MonsterFallingComponent.cpp", "battle/weapons/bullets/BulletPool.cpp"}},
};
// clang-format on

/// Returns the top folder of a path, such as "engine" or "ui/hud". All files in this folder belong to the same layer.
std::string TopOf(const std::string& path) {
    // "ui" alone can't name a layer, because "ui/framework" and "ui/hud" belong to different ones.
    // For such paths the search starts behind "ui/", so "ui/hud/views" gives "ui/hud", while
    // "battle/actors/state" gives "battle". Without a further slash, `find` returns `npos` and the
    // whole path is kept, as for "core".
    return path.substr(0, path.find('/', path.starts_with("ui/") ? 3 : 0));
}

/// Position of a folder in `kLayers`. `folder` counts from 1; it is 0 for folders that aren't listed, such as those
/// with test helpers.
struct Place {
    // Stays -1 if not even the top folder is known. This is below every real layer, which start at
    // 0.
    int layer = -1;
    size_t folder = 0;
};

// Maps each listed folder to its layer and its position there. Top folders that aren't listed
// themselves, such as "engine", are added with the layer only, so that the layer of their unlisted
// subfolders can still be found.
std::map<std::string, Place> AllPlaces() {
    std::map<std::string, Place> places;
    for (size_t layer = 0; layer < kLayers.size(); ++layer) {
        for (size_t i = 0; i < kLayers[layer].size(); ++i) {
            const std::string& folder = kLayers[layer][i];
            // This must overwrite: "assets/bundle" comes first and adds "assets" without a
            // position, and the entry "assets" itself follows later as the tenth folder of its
            // layer.
            places[folder] = {static_cast<int>(layer), i + 1};
            // `emplace` keeps an existing entry. "core" is listed as the first folder of its
            // layer, and "core/strings" must not reset that position to 0.
            places.emplace(TopOf(folder), Place{static_cast<int>(layer)});
        }
    }
    return places;
}

// Looks up the exact folder of a file first, then its top folder. A listed parent in between isn't
// considered, so each new subfolder needs its own entry in `kLayers`.
Place PlaceOf(const std::string& path) {
    // Built once, on the first call, since the tests ask for places for every file and every
    // include.
    static const auto places = AllPlaces();
    // Everything before the last slash is the folder: "battle/ai/nodes/Wait.h" is looked up as
    // "battle/ai/nodes". A path without a slash is looked up whole.
    if (const auto own = places.find(path.substr(0, path.rfind('/'))); own != places.end()) return own->second;
    const auto top = places.find(TopOf(path));
    // Only the layer is taken over. "battle" has position 6 in its layer, but a file in an
    // unlisted folder such as "battle/testing" gets position 0, which marks the folder as not
    // listed.
    return top == places.end() ? Place() : Place{top->second.layer};
}

/// Returns whether the file is a test or a test helper. Such files may include headers from all folders of their layer,
/// even from those that come later in `kLayers`.
bool IsTestCode(const std::string& path) {
    // The slashes on both sides require a folder with exactly this name below another folder:
    // "engine/testing/Files.h" matches, "engine/loadtesting/Files.h" doesn't.
    return path.ends_with("Test.cpp") || path.find("/testing/") != path.npos;
}

/// Returns the project's own files that a file includes.
std::vector<std::string> ReadIncludes(const std::filesystem::path& file) {
    // Only quoted includes count as the project's own. Headers in angle brackets are skipped.
    constexpr std::string_view kInclude = "#include \"";
    std::vector<std::string> targets;
    std::ifstream in(file);
    for (std::string line; std::getline(in, line);) {
        // The line must begin with the directive, so includes that are indented or commented out
        // are ignored. Conditions such as `#ifdef` aren't evaluated: an include counts even if the
        // current build leaves it out.
        if (!line.starts_with(kInclude)) continue;
        // The prefix has 10 characters. In `#include "core/Log.h"` the closing quote is at index
        // 20, so 20 - 10 = 10 characters are taken from index 10, which gives "core/Log.h".
        targets.push_back(line.substr(kInclude.size(), line.find('"', kInclude.size()) - kInclude.size()));
    }
    return targets;
}

/// Reads the includes of all headers and sources. Paths are relative to "src".
std::map<std::string, std::vector<std::string>> ReadAllIncludes() {
    // The fatal `ASSERT_TRUE` can't be used in a function that returns a value. After a failure
    // here the scan still goes on, and the iterator below throws if "src" doesn't exist.
    EXPECT_TRUE(std::filesystem::exists("src/engine")) << "run this test in the project's root folder";
    std::map<std::string, std::vector<std::string>> includes;
    for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
        // Gives paths the form that include lines use: "src/engine/base/Ref.h" becomes
        // "engine/base/Ref.h". Users and targets can therefore be looked up in the same tables.
        // The conversion to `std::string` relies on paths being stored as `char`, as on POSIX
        // systems.
        const std::string path = file.path().lexically_relative("src");
        // Files without includes get an entry with an empty list too, so that the first test also
        // checks their folders.
        if (path.ends_with(".h") || path.ends_with(".cpp")) includes[path] = ReadIncludes(file.path());
    }
    return includes;
}

/// Returns whether `target` is in a later folder of the same layer. This doesn't matter for test code.
bool IsInLaterFolder(const std::string& target, const std::string& user) {
    const Place from = PlaceOf(user), to = PlaceOf(target);
    // "battle/ActorHelpers.cpp" is in folder 6 and "battle/actors/state/StateComponent.h" in
    // folder 7 of the same layer, so this include points to a later folder. A user without a
    // position is left to the first test, and a target without one has 0 and is never later.
    // Includes between different layers are the concern of `PointOnlyToOwnOrEarlierLayers`.
    return from.folder > 0 && to.layer == from.layer && to.folder > from.folder && !IsTestCode(user);
}

// An exception holds for one pair of header and file. Another file that includes the same header
// isn't excused.
bool IsKnownException(const std::string& target, const std::string& user) {
    const auto known = kStillUpward.find(target);
    return known != kStillUpward.end() && known->second.contains(user);
}

}  // namespace

// The other tests depend on this one: a file whose folder has no position can't violate the order
// within its layer, so a forgotten folder would go unnoticed there.
TEST(Includes, AllFoldersAreListedInLayers) {
    for (const auto& [path, targets] : ReadAllIncludes()) {
        const Place place = PlaceOf(path);
        EXPECT_GE(place.layer, 0) << path << " must be in one of the layers";
        // A new folder such as "core/extra" passes the check above through its top folder "core",
        // but has position 0 and fails here, unless the file is test code.
        EXPECT_TRUE(place.folder > 0 || IsTestCode(path)) << "the folder of " << path << " must be listed in kLayers";
    }
}

// Neither test code nor the pairs in `kStillUpward` are exempt here.
TEST(Includes, PointOnlyToOwnOrEarlierLayers) {
    int seen = 0;
    for (const auto& [path, targets] : ReadAllIncludes()) {
        for (const std::string& target : targets) {
            ++seen;
            // A file in "battle" (layer 5) may include "render" (layer 4), but not the other way
            // round. A target that matches no layer has -1 and passes.
            EXPECT_LE(PlaceOf(target).layer, PlaceOf(path).layer)
                << path << " includes " << target << " from a later layer";
        }
    }
    // Without this, the test would pass if the scan found no includes at all, for example after a
    // change to how they are written.
    EXPECT_GT(seen, 0);
}

// `EXPECT_TRUE` doesn't stop the test, so one run reports all violations.
TEST(Includes, PointOnlyToOwnOrEarlierFoldersOfLayer) {
    for (const auto& [path, targets] : ReadAllIncludes()) {
        for (const std::string& target : targets) {
            EXPECT_TRUE(!IsInLaterFolder(target, path) || IsKnownException(target, path))
                << path << " includes " << target << " from a later folder";
        }
    }
}

// Reads the files once, then checks each pair in `kStillUpward` against them. A stale entry would
// silently permit the same include to come back.
TEST(Includes, KnownExceptionsStillExist) {
    const auto includes = ReadAllIncludes();
    for (const auto& [target, users] : kStillUpward) {
        for (const std::string& user : users) {
            const auto found = includes.find(user);
            // Fails if the file was moved or deleted, if it no longer includes the header, or if a
            // new order in `kLayers` made the include legal. The order of the conditions matters:
            // `found` may only be dereferenced once it is known to be valid.
            EXPECT_TRUE(found != includes.end() && std::ranges::count(found->second, target) &&
                        IsInLaterFolder(target, user))
                << user << " is listed in kStillUpward, but no longer includes " << target;
        }
    }
}

}  // namespace Quillory
