#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

namespace Quillory {

class ActionPreload;

/// A task of an action that makes things, or starts other actions, adds this to its bases. While a battle loads, each
/// such task of each action that may run is asked what it needs:
/// `void Preload(ActionPreload& load) const override { load.Objects(attribute.prefabPath, 3); }`
class IPreloading {
public:
    virtual void Preload(ActionPreload& load) const = 0;

protected:
    ~IPreloading() = default;
};

/// How many bullets to keep ready, by their rows.
using BulletCounts = std::map<int32_t, int32_t>;

/// An action to be made ready so many times.
struct WantedAction {
    int32_t actionId = 0;
    int32_t count = 0;
    /// The bullets that were asked for; only the monster mode collects them.
    BulletCounts* bullets = nullptr;
};

/// What the tasks of one action ask for. Amounts are for one run of the action; ids of 0, empty paths and what has no
/// row are passed over.
class ActionPreload {
public:
    explicit ActionPreload(const WantedAction& action) : mAction(action) {}

    /// Asks for so many objects: effects, widgets, models.
    void Objects(const std::string& path, int32_t each = 1) const;
    void Sound(int32_t clipId) const;
    void Action(int32_t actionId, int32_t each = 1);

    /// Asks for what a buff shows, for the tasks of these names. A buff without a row ends the walk below its node.
    void AddBuff(int32_t addType, int32_t buffId);
    void AreaTrigger(int32_t enemyBuffId, int32_t buffId);
    /// Asks for a summoned item; 0 for a copy of the caster.
    void Summon(int32_t itemId);
    void ChangeWeapon(int32_t weaponId);
    /// Asks for the bullet of a damage filter or of a shot of the monster mode.
    void PveBullet(int32_t bulletId) const;
    /// Asks for the action of an actor that this client summons by itself.
    void PveSummon(int32_t useActionId);

    /// Asks for the models, effects and sounds of so many bullets.
    void Bullet(int32_t bulletId, int32_t count);

private:
    friend class LoadBatlleResouce;

    void Want(int32_t actionId, int32_t count) { mWanted.push_back({actionId, count}); }

    WantedAction mAction;
    std::vector<WantedAction> mWanted;
    /// How often a copy of the caster is summoned.
    int32_t mCopies = 0;
    bool mEndsElement = false;
};

}  // namespace Quillory
