#include "battle/match/loading/ActionPreload.h"

#include "assets/pools/AssetPoolManager.h"
#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace {

/// Returns `count * each`, but never more than an `int32_t` can hold.
int32_t Product(int32_t count, int32_t each) {
    return ToInt(static_cast<double>(count) * each);
}

void ReserveObjects(const std::string& path, int32_t count) {
    if (!path.empty()) need(AssetPoolManager::Instance(), "pools").Reserve(AssetPool::GameObject, path, count);
}

void ReserveSound(int32_t clipId, int32_t count) {
    const auto* sound = Tables().GetMusicInfoDataByID(clipId);
    if (!sound || sound->name.empty()) return;
    need(AssetPoolManager::Instance(), "pools").Reserve(AssetPool::AudioClip, "Audio/" + sound->name, count);
}

const PbProtocol::BuffInfosData* BuffOfArea(int32_t buffId) {
    return buffId >= 1 ? Tables().GetBuffInfosDataByID(buffId) : nullptr;
}

}  // namespace

void ActionPreload::Objects(const std::string& path, int32_t each) const {
    ReserveObjects(path, Product(mAction.count, each));
}

void ActionPreload::Sound(int32_t clipId) const {
    ReserveSound(clipId, mAction.count);
}

void ActionPreload::Action(int32_t actionId, int32_t each) {
    RequestAction(actionId, Product(mAction.count, each));
}

void ActionPreload::AddBuff(int32_t addType, int32_t buffId) {
    // Skip buffs that belong to skills: `LoadSkillBuffResources` loads them.
    const bool isSkillBuff = addType == PbProtocol::EbuffAddType_Skill ||
                             addType == PbProtocol::EbuffAddType_KillRecoverSkill ||
                             addType == PbProtocol::EbuffAddType_CowBoySkill;
    if (isSkillBuff || buffId == 0) return;
    const auto* buff = Tables().GetBuffInfosDataByID(buffId);
    mSkipRest = !buff;
    if (!buff) return;
    for (const int32_t action : ValuesOf(buff->buffAction)) Action(action);
}

void ActionPreload::AreaTrigger(int32_t enemyBuffId, int32_t buffId) {
    const auto *forEnemies = BuffOfArea(enemyBuffId), *forFriends = BuffOfArea(buffId);
    for (const auto* buff : {forEnemies, forFriends}) {
        if (buff && !ValuesOf(buff->buffAction).empty()) Action(buff->buffAction->values.front());
    }
    constexpr int32_t kFriendEffects = 30;
    if (forFriends) ReserveObjects(forFriends->effect_path, kFriendEffects);
}

void ActionPreload::Summon(int32_t itemId) {
    const bool isCopyOfCaster = itemId == 0;
    if (isCopyOfCaster) {
        // The copies are created later, by `LoadBatlleResouce::LoadActor`.
        ++mCasterCopies;
        return;
    }

    // For items that summon an actor, `item_id` is the actor's ID.
    const auto* item = Tables().GetItemInfosDataByID(itemId);
    if (!item) return;
    const auto* actor = Tables().GetActorInfosDataByID(item->item_id);
    if (!actor) return Debug::LogError("Action {0} summons item {1}, which isn't an actor", mAction.actionId, itemId);
    Objects(actor->model_path);
    Objects(actor->renderModel_path);
    Action(actor->templateId);
}

// Called for an action that gives its actor another weapon. Preloads what this weapon needs.
void ActionPreload::ChangeWeapon(int32_t weaponId) {
    const auto* weapon = Tables().GetWeaponInfosDataByID(weaponId);
    if (!weapon) return;
    constexpr int32_t kMainActions = 2, kOtherActions = 1, kShots = 10;
    // The columns `templateId` to `templateId4` contain the weapon's actions.
    RequestAction(weapon->templateId, kMainActions);
    for (const int32_t action : {weapon->templateId2, weapon->templateId3, weapon->templateId4})
        RequestAction(action, kOtherActions);

    // Only preload the skin with the same ID as the weapon. Other skins are loaded when they are first used.
    if (const auto* skin = Tables().GetWeaponSkinDataByID(weaponId)) {
        ReserveObjects(skin->muzzle_efx, kShots);
        Bullet(skin->bullet_model, kShots);
    }
}

void ActionPreload::PveBullet(int32_t bulletId) const {
    const auto* bullet = mAction.bullets ? Tables().GetBulletInfosDataByID(bulletId) : nullptr;
    if (bullet) mAction.bullets->try_emplace(bulletId, bullet->preload_count);
}

void ActionPreload::PveSummon(int32_t useActionId) {
    if (mAction.bullets && useActionId >= 1) mRequests.push_back({useActionId, mAction.count, mAction.bullets});
}

void ActionPreload::Bullet(int32_t bulletId, int32_t count) {
    const auto* bullet = Tables().GetBulletInfosDataByID(bulletId);
    if (!bullet) return Debug::LogError("Bullet Id {0} is not exist", bulletId);
    for (const auto* path : {&bullet->model_path, &bullet->explosion_effect, &bullet->bullet_fire_gfx})
        ReserveObjects(*path, count);
    ReserveObjects(bullet->hit_effect, Product(count, bullet->hit_effect_max_count));
    if (bullet->hit_action_id > 0) RequestAction(bullet->hit_action_id, count);
    ReserveObjects(bullet->hit_decal, 1);
    for (const int32_t sound : {bullet->explosion_sound, bullet->shoot_sound_body, bullet->shoot_sound_head})
        ReserveSound(sound, 1);
    for (const int32_t sound : ValuesOf(bullet->shoot_sound)) ReserveSound(sound, 1);
}

}  // namespace Quillory
