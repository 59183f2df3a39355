#pragma once

#include <map>
#include <vector>

#include "core/managers/IManager.h"
#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"

namespace Quillory {

class EffectCtrl;
class GameEntity;

/// Conditions for showing the effects of one type, at the current quality level.
struct EffectQualityInfo {
    bool selfVisible = false;
    bool otherVisible = false;
    /// Maximum distance from the local player, in metres.
    float maxDistance = 0;
    /// Maximum number of effects with the same path; 0 or less for no limit.
    int32_t maxEffectsNum = 0;
};

/// Ink settings of an effect. By default, the effect leaves no ink and keeps its own colours.
struct EffectInk {
    int32_t nInkChannel = -1;
    bool changeEffectColor = false;
    /// Size of the painted ink; 1 for normal size. Doesn't change the size of the effect itself.
    float fSplatScale = 1;
};

struct EffectOptions {
    /// Whether the effect returns to its pool when it ends. Otherwise, it stays until `RemoveEffect` is called.
    bool autoDeallocate = true;
    EffectInk ink;
    /// Whether the effect is updated every frame. It needs this if it follows an object, flies along a curve or has
    /// delayed parts. Ignored for effects that are added with a parent or a direction: these are never updated.
    bool bAddFrameUpdate = true;
};

/// Takes visual effects from their pools if the quality settings allow it, and returns them later.
///
/// A new effect starts in the next frame, so that the caller can set it up first. `AddEffect` often returns null, for
/// example because the effect is too far away, because there are already too many copies of it, or because the table
/// EffectLevel has no row for it.
class EffectLevelManager final : public Component, public IManager {
public:
    /// Returns the registered manager. Null if the launcher hasn't registered it yet.
    static EffectLevelManager* sharedInstance();

    bool Init() override { return true; }
    void Terminate() override { ClearExitBattle(); }

    /// Shows an effect at a world position.
    SceneObject* AddEffect(const std::string& path, const GameEntity* owner, const Vector3& worldPos,
                           const EffectOptions& options = {});
    /// Shows an effect that faces in the direction `forward`.
    SceneObject* AddEffect(const std::string& path, const GameEntity* owner, const Vector3& worldPos,
                           const Vector3& forward, const EffectOptions& options = {});
    /// Shows an effect as a child of `parent`. `localRotation` consists of Euler angles.
    SceneObject* AddEffect(const std::string& path, const GameEntity* owner, Transform& parent, const Vector3& localPos,
                           const Vector3& localScale, const Vector3& localRotation, const EffectOptions& options = {});
    /// Sets up an effect that was just added, so that the caller can start it later. Otherwise, it would start in the
    /// next frame.
    void SetUpWithoutStarting(const std::string& path, const SceneObject& effect);
    /// Returns an effect to its pool. Returns false if the effect wasn't added under this path.
    bool RemoveEffect(const std::string& path, SceneObject* effect);

    /// Moves an effect to another parent. If it isn't running yet, it starts in the next frame.
    void UpdateEffectInfo(const std::string& path, SceneObject* effect, Transform& parent, const Vector3& localPos,
                          const Vector3& localScale, const Vector3& localRotation);
    /// Moves an effect to another position. If it isn't running yet, it starts in the next frame.
    void UpdateEffectInfo(const std::string& path, SceneObject* effect, const Vector3& worldPos);

    /// Returns whether the quality settings allow another effect with this path. The distance and the owner are only
    /// checked if `owner` isn't null and `effectPos` isn't the origin.
    bool CheckEffectVisible(const std::string& path, const Vector3& effectPos, const GameEntity* owner);
    /// Called at the end of a battle. Clears the list of effects, but doesn't return them to their pools, because the
    /// pools are cleared as well.
    void ClearExitBattle();

    /// Only needed by `EffectHandle`. Effects are reused, so each call of `AddEffect` assigns a new number. Returns the
    /// current number of the effect, or 0 if it isn't in use.
    uint64_t UseNumberOf(const std::string& path, const SceneObject* effect);
    size_t LiveCount(const std::string& path);

protected:
    void Update() override;

private:
    struct EffectInfo {
        Ref<SceneObject> effect;
        Ref<EffectCtrl> effectCtrl;
        uint64_t use = 0;
        bool isActive = false;
        EffectInk ink;
        bool bAddFrameUpdate = false;
        /// Original rotation and scale of the object. Restored when the object returns to its pool.
        Quaternion rotation;
        Vector3 scale;
    };

    SceneObject* Add(const std::string& path, const GameEntity* owner, const Vector3& position,
                     const EffectOptions& options, bool bAddFrameUpdate);
    EffectInfo* Find(const std::string& path, const SceneObject* effect);

    /// All effects in use, keyed by path. Never remove a key from the map: `Update` iterates over it, while effects
    /// that are starting can add and remove other effects.
    std::map<std::string, std::vector<EffectInfo>> _currentEffects;
    uint64_t mUses = 0;
};

/// Refers to an effect that `AddEffect` has returned. Becomes empty when the effect ends or is removed, even if its
/// object is then reused for another effect.
class EffectHandle {
public:
    EffectHandle() = default;
    /// `effect` must be the result of `AddEffect` with the same path. May be null.
    EffectHandle(std::string path, SceneObject* effect);

    SceneObject* Get() const;
    EffectCtrl* Ctrl() const;
    explicit operator bool() const { return Get() != nullptr; }
    const std::string& Path() const { return mPath; }
    /// Removes the effect. Does nothing if the handle is empty.
    void Remove();

private:
    std::string mPath;
    Ref<SceneObject> mEffect;
    uint64_t mUse = 0;
};

}  // namespace Quillory
