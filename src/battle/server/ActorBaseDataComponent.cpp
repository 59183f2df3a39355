#include "battle/server/ActorBaseDataComponent.h"

#include <array>

#include "battle/SyncRounding.h"
#include "core/strings/ParseNumber.h"
#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"

namespace Quillory::LocalServer {

using namespace PbProtocol;

namespace {

/// Returns the first numbers of a config value such as "1.5|0|-2". If some are missing, logs an error and returns an
/// empty value.
template <size_t Count>
std::optional<std::array<float, Count>> ConfigNumbers(std::string_view name) {
    const GameConfigData* row = Tables().GetGameConfigDataByName(name);
    // Commas may separate groups of digits, as in "1,000.5".
    const std::string text = row ? ReplaceAll(row->valueStr, ",", "") : std::string();
    const std::vector<std::string_view> fields = SplitFields(text, '|');
    std::array<float, Count> numbers{};
    for (size_t i = 0; i < Count; ++i) {
        const std::optional<float> number = i < fields.size() ? ParseDecimal<float>(fields[i]) : std::nullopt;
        if (!number) {
            Debug::LogError("Local server: the config row {0} needs {1} numbers", name, static_cast<int>(Count));
            return std::nullopt;
        }
        numbers[i] = *number;
    }
    return numbers;
}

/// Returns the value as it is sent: increased by 1, in hundredths. `value` is between -1 and 1.
int32_t PackRotationPart(float value) {
    return ToInt((value + 1) * 100);
}

}  // namespace

bool ActorBaseDataComponent::LoadBornPoint() {
    const auto position = ConfigNumbers<3>("guide_born_position");
    if (!position) return false;
    SetPos({(*position)[0], (*position)[1], (*position)[2]});

    // The table row contains a quaternion. Each of its components is stored with 1 added.
    const auto direction = ConfigNumbers<4>("guide_born_direction");
    if (!direction) return false;
    const auto [x, y, z, w] = *direction;
    setQuaternion({x - 1, y - 1, z - 1, w - 1});
    return true;
}

void ActorBaseDataComponent::SetPos(const Vector3& position) {
    ToHundredths(position, pos);
}

void ActorBaseDataComponent::setQuaternion(const Quaternion& rotation) {
    quaternion.x = PackRotationPart(rotation.x);
    quaternion.y = PackRotationPart(rotation.y);
    quaternion.z = PackRotationPart(rotation.z);
    quaternion.w = PackRotationPart(rotation.w);
}

void ActorBaseDataComponent::Serialize(ActorInfo& actorInfo) const {
    ActorBaseData& base = actorInfo.actorBaseData.Make();
    base.actorFlag = actorFlag;
    base.actorIcon = actorIcon;
    base.actorItemId = actorItemId;
    base.actorName = actorName;
    base.actorTblId = actorTblId;
    base.actorType = actorType;
    base.id = id;
    base.camp = camp;
    base.agentId = agentId;

    ActorPositionData& posData = actorInfo.posData.Make();
    posData.pos.Make() = pos;
    posData.dir.Make() = quaternion;
    actorInfo.parseType |= EActorInfoParseType_Base | EActorInfoParseType_Position;
}

REGISTER_ENTITY_COMPONENT(ActorBaseDataComponent)

}  // namespace Quillory::LocalServer
