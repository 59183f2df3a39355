#pragma once

#include <map>

#include "core/managers/IManager.h"
#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"

namespace Quillory {

class EffectCtrl;
class GameEntity;

/// When effects of one type are shown at the current quality.
struct EffectQualityInfo {
    bool selfVisible = false;
    bool otherVisible = false;
    /// The most metres from the local player.
    float maxDistance = 0;
    /// The most effects of one path at once; 0 or less is no limit.
    int32_t maxEffectsNum = 0;
};

/// Lends all visual effects out of their pools, if the quality allows them, and takes them back.
///
/// An added effect is started by the next frame step; until then its user can set it up. None is a normal answer: the
/// path has no rows, too many are alive, or it is too far away. Without `autoDeallocate` it stays until `RemoveEffect`.
class EffectLevelManager final : public Component, public IManager {
public:
    /// The registered manager; none before the launcher has registered it.
    static EffectLevelManager* sharedInstance();

    bool Init() override { return true; }
    void Terminate() override { ClearExitBattle(); }

    /// Shows an effect below a parent; the rotation is in Euler angles.
    SceneObject* AddEffect(const std::string& path, const GameEntity* owner, Transform& parent, const Vector3& localPos,
                           const Vector3& localScale, const Vector3& localRotation, bool autoDeallocate,
                           int32_t nInkChannel = -1, bool bChangeEffectColor = false, float fScale = 1);
    SceneObject* AddEffect(const std::string& path, const GameEntity* owner, const Vector3& worldPos,
                           const Vector3& forward, bool autoDeallocate);
    /// Shows an effect. Only with `addFrameUpdate` does it follow, fly or start its delayed parts.
    SceneObject* AddEffect(const std::string& path, const GameEntity* owner, const Vector3& worldPos,
                           bool autoDeallocate, int32_t nInkChannel, bool changeColor, float fScale,
                           bool addFrameUpdate);
    /// Sets up an effect that was just added, but lets it wait for its user to start it.
    void LetRest(const std::string& path, const SceneObject& effect);
    /// Takes back a lent effect. False, and nothing happens, for one that is not lent under that path.
    bool RemoveEffect(const std::string& path, SceneObject* effect);

    /// These two move a lent effect, whose ink is then set up again.
    void UpdateEffectInfo(const std::string& path, SceneObject* effect, Transform& parent, const Vector3& localPos,
                          const Vector3& localScale, const Vector3& localRotation);
    void UpdateEffectInfo(const std::string& path, SceneObject* effect, const Vector3& worldPos);

    /// Whether the effect would be shown. Without an owner, or at the origin, only the rows and the count decide.
    bool CheckEffectVisible(const std::string& path, const Vector3& effectPos, const GameEntity* owner);
    /// Forgets all effects without giving them back: their pools go next.
    void ClearExitBattle();

    /// The number of the add that has lent the effect, each its own, see `EffectHandle`; 0 for what is not lent.
    uint64_t UseOf(const std::string& path, const SceneObject* effect);
    size_t LiveCount(const std::string& path);

protected:
    void Update() override;

private:
    struct EffectInfo {
        Ref<SceneObject> effect;
        Ref<EffectCtrl> effectCtrl;
        uint64_t use = 0;
        bool isActive = false;
        int32_t nInkChannel = -1;
        bool changeEffectColor = false;
        float fSplatScale = 1;
        bool bAddFrameUpdate = false;
        /// The effect's turn and size as it came out of its pool, and goes back.
        Quaternion rotation;
        Vector3 scale;
    };

    SceneObject* Add(const std::string& path, const GameEntity* owner, const Vector3& position, bool autoDeallocate,
                     EffectInfo info);
    EffectInfo* Find(const std::string& path, const SceneObject* effect);

    /// The lent effects by path. A path stays once it is in, so that an effect may add and remove others as it starts.
    std::map<std::string, std::vector<EffectInfo>> _currentEffects;
    uint64_t mUses = 0;
};

/// One use of an effect, for those who keep it: empty once the effect has ended or was removed by somebody else, also
/// when its object serves another user by then.
class EffectHandle {
public:
    EffectHandle() = default;
    /// Holds what `AddEffect` has just given.
    EffectHandle(std::string path, SceneObject* effect);

    SceneObject* Get() const;
    EffectCtrl* Ctrl() const;
    explicit operator bool() const { return Get() != nullptr; }
    const std::string& Path() const { return mPath; }
    /// Removes the effect; does nothing for an empty handle.
    void Remove();

private:
    std::string mPath;
    Ref<SceneObject> mEffect;
    uint64_t mUse = 0;
};

}  // namespace Quillory
