#pragma once

#include <map>

#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "render/quality/IDynamicCullingContainer.h"

namespace Quillory {

/// Draws only those of its objects that a ray of a camera has lately hit; the others only cast shadows. The rays sweep
/// the view over a few frames, and again once the first camera has moved or turned, or an object has come.
class DynamicCulling final : public Component {
public:
    std::vector<Ref<Camera>> _cameras;
    std::vector<Ref<IDynamicCullingContainer>> _startRenderers;
    /// How many rays each camera casts in a frame.
    int32_t _jobsPerFrame = 500;
    /// Seconds of sweeping that an object stays drawn after its last hit.
    float _objectsLifetime = 1.5f;
    /// Pixels from one ray to the next.
    int32_t _rayResolution = 32;
    /// Colliders that stop rays, whatever their layers.
    std::vector<Ref<Collider>> _occluders;

    FIELDS(DynamicCulling, _cameras, _startRenderers, _jobsPerFrame, _objectsLifetime, _rayResolution, _occluders)

    /// The scene's culling; none in a scene without one.
    static DynamicCulling* Instance();

    /// The object is hidden until a ray finds it.
    void AddObjectForCulling(IDynamicCullingContainer* container);
    void AddObjectsForCulling();
    /// The object is shown and forgotten with the next sweep.
    void RemoveObject(const IDynamicCullingContainer* container);
    int32_t GetRendererCount() const { return static_cast<int32_t>(_startRenderers.size()); }

    void AddCamera(Camera& camera);
    void AddCameras(std::span<const Ref<Camera>> cameras);
    void RemoveCamera(const Camera& camera) { std::erase(_cameras, &camera); }
    /// Puts an unseen copy of the collider's object on the ground's layer.
    void AddOccluder(const Collider& collider);
    void AddOccluders(std::span<const Ref<Collider>> colliders);

    /// Hides all objects and looks for them anew; without a camera it switches itself off.
    void Enable();
    /// Shows all objects.
    void Disable();
    void SetObjectsLifetime(int32_t seconds) { _objectsLifetime = std::max(0.25f, static_cast<float>(seconds)); }
    /// Sets the rays that each camera casts in a frame, from the next frame on.
    void SetJobsPerFrame(int32_t count) { _jobsPerFrame = std::max(count, 1); }

protected:
    void Awake() override;
    void Update() override;
    void LateUpdate() override;

private:
    void CreateRayDirs();
    bool HasCamera();
    bool NeedRecheckPVS();
    void CastRays();
    void SetAll(ShadowCastingMode mode);
    void RemoveQueued();
    void DropVisible(size_t place);

    /// The objects, and the object of each collider, by instance ids.
    std::map<int32_t, Ref<IDynamicCullingContainer>> _indexToRenderer;
    std::unordered_map<int32_t, int32_t> _colliderToIndex;
    std::vector<int32_t> _renderersForRemoveIDs;
    std::vector<int32_t> _visibleObjects, _hittedObjects;
    /// For each visible object, the seconds since its last hit.
    std::vector<float> _timers;

    /// The directions of the rays in a camera's space.
    std::vector<Vector3> _rayDirs;
    /// The rays of all cameras, one after another.
    std::vector<CastCommand> _rayCommands;
    std::vector<RaycastHit> _hitResults;
    size_t _dirsOffsetIndex = 0;
    uint32_t _mask = 0;
    bool m_bCheckPVS = false;
    bool mSweepIsDue = true;
    Vector3 m_kLastCamPos;
    Quaternion m_kLastCamRot;
};

}  // namespace Quillory
