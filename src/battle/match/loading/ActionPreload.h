#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

namespace Quillory {

class ActionPreload;

/// Base class for action tasks that create objects or start other actions. While a battle is loading, `Preload` is
/// called for these tasks in all actions that may run, and requests the resources that the task needs:
/// `void Preload(ActionPreload& load) const override { load.Objects(attribute.prefabPath, 3); }`
class IPreloadable {
public:
    virtual void Preload(ActionPreload& load) const = 0;

protected:
    ~IPreloadable() = default;
};

/// Number of bullets to create in advance, by the bullet's ID in the table BulletInfos.
using BulletCounts = std::map<int32_t, int32_t>;

/// An action to preload, and the number of copies.
struct ActionToPreload {
    int32_t actionId = 0;
    int32_t count = 0;
    /// Output: the bullets that the action needs are added to this map. Null outside the monster mode.
    BulletCounts* bullets = nullptr;
};

/// Collects the resources that the tasks of one action need. `each` is the number of copies per run of the action.
/// Empty paths, IDs of 0 and IDs without a table row are ignored.
class ActionPreload {
public:
    explicit ActionPreload(const ActionToPreload& action) : mAction(action) {}

    /// Preloads copies of an object, such as an effect, a widget or a model. `path` is its asset path.
    void Objects(const std::string& path, int32_t each = 1) const;
    void Sound(int32_t clipId) const;
    void Action(int32_t actionId, int32_t each = 1);

    /// Preloads the actions of a buff. If the buff doesn't exist, preloading skips the remaining tasks of the tree node
    /// that adds it, and all nodes below this node. This is intended, although they don't depend on the buff: what they
    /// need is then created when it is first used.
    void AddBuff(int32_t addType, int32_t buffId);
    /// Preloads the actions of the buffs that an area gives to enemies and to friends.
    void AreaTrigger(int32_t enemyBuffId, int32_t buffId);
    /// Preloads the actor that is summoned with this item ID, or a copy of the caster if `itemId` is 0.
    void Summon(int32_t itemId);
    void ChangeWeapon(int32_t weaponId);
    /// Preloads a bullet that a skill of the monster mode fires. Does nothing in other modes.
    void PveBullet(int32_t bulletId) const;
    /// Preloads the action of an actor that this client summons without the server. Does nothing outside the monster
    /// mode.
    void PveSummon(int32_t useActionId);

    /// Preloads the models, effects and sounds of `count` bullets.
    void Bullet(int32_t bulletId, int32_t count);

private:
    friend class LoadBatlleResouce;

    void RequestAction(int32_t actionId, int32_t count) { mRequests.push_back({actionId, count}); }

    ActionToPreload mAction;
    std::vector<ActionToPreload> mRequests;
    /// Number of copies of the caster that the action summons.
    int32_t mCasterCopies = 0;
    /// Set by `AddBuff` if the buff doesn't exist.
    bool mSkipRest = false;
};

}  // namespace Quillory
