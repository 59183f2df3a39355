#pragma once

#include <optional>

#include "core/managers/GlobalConst.h"
#include "ecs/world/GameEntity.h"
#include "engine/render/Camera.h"

namespace Quillory {

class Animation;
class CameraBrain;
class CameraHelper;
class EffectCtrl;
class ManholeCovers;
class MeshCombiner;
class PVE2BornPointInfo;
class SceneItemChangeColor;
class SceneParticleTriggerHelper;
class SceneQualityLevel;
class TimeLineSceneHelper;
class VirtualCamera;

/// Connects the battle to the loaded scene. Attached to the scene entity. References to objects that the scene doesn't
/// contain are null.
class SceneComponent final : public IComponent {
public:
    Ref<VirtualCamera> playerVirtualCamera;
    /// The main camera's field of view without zoom.
    float initFov = 0;
    /// Not used.
    bool IsWaypointClear = false;
    /// The current boss; null if there is none. While it exists, the camera uses `cameraBossDist` and
    /// `cameraBossAngle`.
    EntityRef cameraTarget;

    /// Effect at the point where fish appear.
    Ref<EffectCtrl> GeneratePointGFX;
    Ref<Animation> GeneratePointAnimation;
    Ref<SceneItemChangeColor> campOneColor;
    Ref<SceneItemChangeColor> campTwoColor;
    Ref<ManholeCovers> manholeCovers;
    /// Positions of the map's areas.
    std::vector<Vector3> positions;
    /// Combines the scene's meshes, so that they need fewer draw calls.
    Ref<MeshCombiner> m_kMCSRootComp;
    int32_t CurrentWeatherID = 0;

    // The fields from here to `SceneLODGroupSO` are only used in the monster mode.

    /// The walls that particle-based bullets can hit.
    Ref<SceneParticleTriggerHelper> sceneParticleTrigger;
    Ref<TimeLineSceneHelper> sceneBossCutSceneHelper;
    /// Centres of the obstacles that crowds walk around. `StaticObstacleRadius` contains their radii in the same order.
    std::vector<Vector3> StaticObstaclePos;
    std::vector<float> StaticObstacleRadius;
    std::vector<Ref<PVE2BornPointInfo>> PVEBornPointList;
    Ref<SceneQualityLevel> SceneLODGroupSO;

    /// Returns the scene's main camera. Finds it on first use, and again if it has been destroyed.
    Camera* mainCamera();
    /// Returns the main camera's `CameraHelper`, or null if it has none.
    CameraHelper* cameraHelper();
    /// Returns the main camera's `CameraBrain`, or null if it has none.
    CameraBrain* cameraBrain();

    /// Finds the scene's objects and combines its meshes. Called when the scene has been loaded.
    void SetScene();
    /// Sets the camera's view distance for the current quality level. Only affects the monster and battle royale modes.
    void SetCameraView();
    void SetSceneLodGroup(QualityEnum quality);
    void SetWeather(int32_t weatherId);
    void SetSkyManagerEnable(bool enable);
    /// Makes the scene's objects that belong to this camp blue, and those of the other camp red.
    void ChangeSceneItemColor(int32_t camp);

    /// Combines the scene's meshes if it has a `MeshCombiner`. If they are already combined, does nothing unless
    /// `reCombined` is true. `bStripVertex` removes vertex data that most shaders don't need (see `MeshCombiner`).
    void CombineMesh(bool reCombined, bool bStripVertex);
    /// Sets `isReadable` to false for all meshes of the map.
    void _disableMeshRWFlag();

private:
    void SetUpCamera();
    void FindNamedObjects();
    /// Hides details that the quality level doesn't allow, and combines the scene's meshes.
    void NormalSceneStaticCombine();
    /// Combines the meshes of a scene of the monster mode.
    void PVESceneStaticCombine();
    void GetAreasInfo();
    /// Chooses the outlines that the renderer draws. In the monster mode, also finds everything that only this mode
    /// needs.
    void SetPVEFeatures();
    void FindStaticObstacles();

    Ref<Camera> mMainCamera;
    Ref<CameraHelper> mCameraHelper;
    Ref<CameraBrain> mCameraBrain;
};

}  // namespace Quillory
