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

/// Joins the battle to the loaded scene; on the scene entity. A scene may lack any of the objects named here.
class SceneComponent final : public IComponent {
public:
    Ref<VirtualCamera> playerVirtualCamera;
    /// The main camera's field of view before any zoom.
    float initFov = 0;
    bool IsWaypointClear = false;
    /// Whom the camera follows in place of the player.
    EntityRef cameraTarget;

    /// The effect where fish appear.
    Ref<EffectCtrl> GeneratePointGFX;
    Ref<Animation> GeneratePointAnimation;
    Ref<SceneItemChangeColor> campOneColor;
    Ref<SceneItemChangeColor> campTwoColor;
    Ref<ManholeCovers> manholeCovers;
    /// The points of the map's areas.
    std::vector<Vector3> positions;
    Ref<MeshCombiner> m_kMCSRootComp;
    int32_t CurrentWeatherID = 0;

    /// Objects of the monster mode. The obstacles' centres and radii stand in the same order.
    Ref<SceneParticleTriggerHelper> sceneParticleTrigger;
    Ref<TimeLineSceneHelper> sceneBossCutSceneHelper;
    std::vector<Vector3> StaticObstaclePos;
    std::vector<float> StaticObstacleRadius;
    std::vector<Ref<PVE2BornPointInfo>> PVEBornPointList;
    Ref<SceneQualityLevel> SceneLODGroupSO;

    /// The main camera when it is first asked for; another one once that is gone.
    Camera* mainCamera();
    /// The helper and the brain on the main camera.
    CameraHelper* cameraHelper();
    CameraBrain* cameraBrain();

    /// Finds the scene's objects and combines its meshes, once it is loaded.
    void SetScene();
    /// Sets how far the camera of a wide map sees at the current quality.
    void SetCameraView();
    void SetSceneLodGroup(QualityEnum quality);
    void SetWeather(int32_t weatherId);
    void SetSkyManagerEnable(bool enable);
    /// Paints the things of this camp blue, and those of the other one red.
    void ChangeSceneItemColor(int32_t camp);

    /// Combines the scene's meshes, if it has a combiner. A second time only with `reCombined`.
    void CombineMesh(bool reCombined, bool bStripVertex);
    /// Marks the meshes of the map as no longer to be read.
    void _disableMeshRWFlag();

private:
    void SetUpCamera();
    void FindNamedObjects();
    void NormalSceneStaticCombine();
    void PVESceneStaticCombine();
    void GetAreasInfo();
    void SetPVEFeatures();

    Ref<Camera> mMainCamera;
    Ref<CameraHelper> mCameraHelper;
    Ref<CameraBrain> mCameraBrain;
};

}  // namespace Quillory
