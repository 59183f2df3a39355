#pragma once

#include <map>

#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "render/quality/IDynamicCullingContainer.h"

namespace Quillory {

/// Hides objects that the cameras can't see. Each camera casts rays into the scene. An object that none of these rays
/// has hit recently only casts its shadow. Covering the whole view with rays takes several frames, and is called a
/// sweep. A new sweep starts when the first camera has moved or turned, or when an object was added.
class DynamicCulling final : public Component {
public:
    std::vector<Ref<Camera>> _cameras;
    std::vector<Ref<IDynamicCullingContainer>> _startRenderers;
    /// Number of rays that each camera casts per frame.
    int32_t _jobsPerFrame = 500;
    /// Seconds for which an object stays visible after a ray has hit it. Time during which no rays are cast isn't
    /// counted.
    float _objectsLifetime = 1.5f;
    /// Distance between neighbouring rays, in pixels.
    int32_t _rayResolution = 32;
    /// Colliders that block rays, regardless of their layers.
    std::vector<Ref<Collider>> _occluders;

    FIELDS(DynamicCulling, _cameras, _startRenderers, _jobsPerFrame, _objectsLifetime, _rayResolution, _occluders)

    /// Returns the scene's `DynamicCulling`; null if it has none.
    static DynamicCulling* Instance();

    /// Hides the object until a ray hits it.
    void AddObjectForCulling(IDynamicCullingContainer* container);
    void AddObjectsForCulling();
    /// In the next `LateUpdate`, shows the object again and stops culling it.
    void RemoveObject(const IDynamicCullingContainer* container);
    int32_t GetRendererCount() const { return static_cast<int32_t>(_startRenderers.size()); }

    void AddCamera(Camera& camera);
    void AddCameras(std::span<const Ref<Camera>> cameras);
    void RemoveCamera(const Camera& camera) { std::erase(_cameras, &camera); }
    /// Makes the collider block rays, by creating an invisible copy of its object on the layer "Ground".
    void AddOccluder(const Collider& collider);
    void AddOccluders(std::span<const Ref<Collider>> colliders);

    /// Hides all objects, and starts casting rays to find the visible ones. If there is no camera, disables this
    /// component instead.
    void Enable();
    /// Shows all objects, and disables this component.
    void Disable();
    void SetObjectsLifetime(int32_t seconds) { _objectsLifetime = std::max(0.25f, static_cast<float>(seconds)); }
    /// Sets the number of rays that each camera casts per frame.
    void SetJobsPerFrame(int32_t count) { _jobsPerFrame = std::max(count, 1); }

protected:
    void Awake() override;
    void Update() override;
    void LateUpdate() override;

private:
    /// Chooses the directions of a sweep's rays, evenly distributed over the view.
    void CreateRayDirs();
    /// Forgets destroyed cameras. Returns whether any are left.
    bool HasCamera();
    /// Returns whether rays have to be cast in this frame. Starts a new sweep if necessary. (PVS: potentially visible
    /// set.)
    bool NeedRecheckPVS();
    /// Casts the next rays of the sweep from each camera.
    void CastRays();
    /// Stores the objects that this frame's rays have hit in `_hittedObjects`.
    void FindHitObjects();
    /// Shows the visible objects, except those that no ray has hit for `_objectsLifetime`. These are hidden again.
    void UpdateVisibleObjects();
    void SetAll(ShadowCastingMode mode);
    /// Stops culling the objects that were destroyed or passed to `RemoveObject`.
    void RemoveQueued();
    /// Removes an entry from `_visibleObjects` and `_timers`.
    void DropVisible(size_t index);

    /// Objects by their instance ID.
    std::map<int32_t, Ref<IDynamicCullingContainer>> _indexToRenderer;
    /// Maps the instance ID of a collider to that of its object.
    std::unordered_map<int32_t, int32_t> _colliderToIndex;
    std::vector<int32_t> _renderersForRemoveIDs;
    std::vector<int32_t> _visibleObjects, _hittedObjects;
    /// For each entry of `_visibleObjects`, the seconds since the object was last hit by a ray.
    std::vector<float> _timers;

    /// Directions of the rays in camera space.
    std::vector<Vector3> _rayDirs;
    /// Rays of all cameras, one camera after another.
    std::vector<CastCommand> _rayCommands;
    std::vector<RaycastHit> _hitResults;
    /// Index of the sweep's next ray in `_rayDirs`. 0 if no sweep is in progress.
    size_t _dirsOffsetIndex = 0;
    /// The layers that the rays can hit, one per bit.
    uint32_t _mask = 0;
    /// Whether rays were cast in this frame.
    bool m_bCheckPVS = false;
    /// Whether the next update must start a new sweep.
    bool mSweepIsDue = true;
    Vector3 m_kLastCamPos;
    Quaternion m_kLastCamRot;
};

}  // namespace Quillory
