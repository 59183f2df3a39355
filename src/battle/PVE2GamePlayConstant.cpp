#include "battle/PVE2GamePlayConstant.h"

#include "battle/BattleWorld.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "core/managers/GlobalConst.h"
#include "core/managers/Manager.h"
#include "core/strings/ParseNumber.h"
#include "core/util/StringToColorArray.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/render/materials/Material.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

namespace {

int32_t PassiveSkillType(int32_t skillId) {
    auto* profiles = Manager::Get<ProfileManager>();
    const auto* row = profiles ? profiles->GetPassiveSkillInfosDataByID(skillId) : nullptr;
    return row ? row->skillType : 0;
}

/// Copies a value from a table row to `field`. Keeps the old value if there is no such row.
template <class Row>
void ReadConstant(const Row* row, int32_t& field) {
    if (row) field = row->valueInt;
}

/// Copies a value that is stored as an integer in a smaller unit, such as milliseconds instead of seconds.
template <class Row>
void ReadConstant(const Row* row, float& field, float divisor) {
    if (row) field = static_cast<float>(row->valueInt) / divisor;
}

void ReadColors(const PbProtocol::GameConfigData* row, std::vector<Color32>& colors) {
    try {
        if (row) colors = StringToColorArray::ParseStringToColorArray(row->valueStr);
    } catch (const std::exception& exception) {
        Debug::LogException(exception, row->name);
    }
}

/// Reads one number for each quality level, such as "1|2|4|8". Keeps the old numbers if the text is malformed.
void ReadRagdollCounts(const PbProtocol::GameConfigData* row, std::array<int32_t, 4>& counts) {
    if (!row) return;
    const auto parts = SplitFields(row->valueStr, '|');
    std::array<int32_t, 4> read{};
    if (parts.size() != read.size()) return;
    for (size_t i = 0; i < read.size(); ++i) {
        const auto count = ParseInteger<int32_t>(parts[i]);
        if (!count) return;
        read[i] = *count;
    }
    counts = read;
}

/// Returns whether a shader animates the monsters. This is the case on the middle quality levels. On the other levels,
/// and on devices that can't run the shader, the monsters' meshes are changed in each frame instead.
bool DefaultForShaderAnimator() {
    const QualityEnum quality = Runtime::State<GlobalConst>().CurQuality;
    const bool isMiddleLevel = quality == QualityEnum::HIGH || quality == QualityEnum::MIDDLE;
    return PVE2GamePlayConstant::IsVertexTextureFetchSupported() && isMiddleLevel;
}

}  // namespace

PVE2GamePlayConstant& PVE2GamePlayConstant::Get() {
    return Runtime::State<PVE2GamePlayConstant>();
}

void PVE2GamePlayConstant::InitFromGameConfig() {
    PVE2GamePlayConstant& all = Get();
    ProfileManager& profiles = need(Manager::Get<ProfileManager>(), "config tables");
    const auto game = [&](const char* key) { return profiles.GetGameConfigDataByName(key); };
    const auto pve = [&](const char* key) { return profiles.GetPVE2GameConfigDataByName(key); };

    ReadColors(game("pve_damagenum_color_list"), all.DamageNumColors);
    // The tables only contain integers. If the last argument is `FLOAT_ENLARGE`, the integer is in hundredths. If it is
    // `MILLI_ENLARGE`, it is in thousandths.
    ReadConstant(game("pve_localavoid_start_distance"), all.LocalAvoidanceStartDistance, /*divisor=*/1);
    ReadConstant(game("pve_walk_speed_scale"), all.WALK_SPEED_SCALE, FLOAT_ENLARGE);
    ReadConstant(game("pve_run_speed_scale"), all.RUN_SPEED_SCALE, FLOAT_ENLARGE);
    ReadConstant(game("pve_run_distance"), all.RUN_DISTANCE, FLOAT_ENLARGE);
    ReadConstant(game("pve_atk_distance"), all.ATK_DISTANCE, FLOAT_ENLARGE);

    const bool isSetByDeveloperCommand = all.ShaderAnimatorFlagControl;
    if (!isSetByDeveloperCommand) all.MonsterUseShaderAnimator = DefaultForShaderAnimator();

    ReadRagdollCounts(game("pve_ragdoll_max_count"), all.MaxActiveRagdoll);
    ReadConstant(game("PassiveSkill_MaxLevel"), all.MaxSkillLevel);
    ReadConstant(game("pve_monster_born_delay"), all.MonsterBornDelayTime, MILLI_ENLARGE);

    if (const auto* row = pve("monster_death_gfx")) all.MonsterDeathBatchEffectPath = row->valueStr;
    ReadConstant(pve("monster_punch_back_time_ms"), all.MonsterPunchBackTime, MILLI_ENLARGE);
    ReadConstant(pve("monster_hit_flash_frame_count"), all.MonsterHitEffectFrameCount);
    ReadConstant(pve("boss_battle_warning_time_sec"), all.BossBattleWarningTimeSec);
    ReadConstant(pve("check_avoid_distance"), all.CheckAvoidDistance, FLOAT_ENLARGE);
    ReadConstant(pve("damage_reduction_lowestlimitation"), all.DamageReductionLowestLimitationPer, FLOAT_ENLARGE);
}

bool PVE2GamePlayConstant::IsPVESkillId(int32_t skillId) {
    return PassiveSkillType(skillId) == 1;
}

bool PVE2GamePlayConstant::IsPVESkillItemId(int32_t skillId) {
    return PassiveSkillType(skillId) == 2;
}

bool PVE2GamePlayConstant::NeedShowServerDamageNum(int32_t skillId) {
    const auto within = [skillId](int32_t start, int32_t end) { return skillId >= start && skillId < end; };
    return Get().ServerDamageNumSkillList.contains(skillId) || within(SkillIDStart, SkillIDEnd) ||
           within(SceneItemSkillIDStart, SceneItemSkillIDEnd) || IsBuffId(skillId) ||
           within(WepaonPassiveSkillIdStart, WepaonPassiveSkillIdEnd);
}

bool PVE2GamePlayConstant::NeedNotifySkillDamage(int32_t skillId) {
    if (IsPVESkillId(skillId) || IsBuffId(skillId)) return true;
    const GameEntity* player = LocalPlayer();
    const auto* weapon = player ? player->initialWeaponComponent() : nullptr;
    return weapon && weapon->GetSkinId() == skillId;
}

int32_t PVE2GamePlayConstant::GetDamageTextColor(int32_t attackBase, int32_t damage) {
    // Compare with one, two and three times the base damage. Multiply as 64-bit integers to avoid an overflow.
    for (const int32_t level : {1, 2, 3}) {
        if (damage < int64_t{attackBase} * level) return level;
    }
    return 4;
}

int32_t PVE2GamePlayConstant::GetMaxRagdollCount() {
    const int32_t level = GlobalConst::GetQualityLvFromEnum(Runtime::State<GlobalConst>().CurQuality);
    return level < 0 ? 1 : Get().MaxActiveRagdoll[level];
}

bool PVE2GamePlayConstant::GetRagdollActiveToken() {
    PVE2GamePlayConstant& all = Get();
    if (all.CurrentActivePuppet > all.MaxActivePuppet) return false;
    ++all.CurrentActivePuppet;
    return true;
}

void PVE2GamePlayConstant::ReturnRagdollToken() {
    int32_t& out = Get().CurrentActivePuppet;
    out = std::max(out - 1, 0);
}

std::shared_ptr<Material> PVE2GamePlayConstant::GetDeadMaterial() {
    PVE2GamePlayConstant& all = Get();
    if (!all.DeadMaterialMeshAnimator) {
        all.DeadMaterialMeshAnimator = std::make_shared<Material>(std::string("Quillory/LitV2"));
        all.DeadMaterialShaderAnimator = std::make_shared<Material>(std::string("Quillory/SimpleLitMassAnimator"));
    }
    return all.MonsterUseShaderAnimator ? all.DeadMaterialShaderAnimator : all.DeadMaterialMeshAnimator;
}

int32_t PVE2GamePlayConstant::GetMajorGraphicsVersion(std::string_view deviceVersion) {
    return ParseInteger<int32_t>(deviceVersion.substr(0, deviceVersion.find(' '))).value_or(0);
}

}  // namespace Quillory
