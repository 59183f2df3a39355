#include "battle/BattleHelpers.h"
#include "battle/TimeManager.h"
#include "battle/movement/MovementHelpers.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/movement/sync/DirectSyncObjectStateComponent.h"
#include "battle/movement/sync/WireVectors.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/base/Debug.h"
#include "net/Requests.h"

namespace Quillory {

/// Sends the positions and rotations of the objects that this client controls, whenever they have changed. Only active
/// in the new sync mode (see docs/movement.md).
class DirectSyncObjectSendSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    DirectSyncObjectSendSystem()
        : CommonSystem(Matcher::AllOf<TransformComponent, DirectSyncObjectStateComponent, StateComponent>()
                           .NoneOf<DisabledComponent>()) {}

    void FixedExecute() override {
        if (!IsNewSyncMode()) return;
        for (GameEntity& entity : GetEntities()) SendSyncState(entity);
    }

private:
    /// A pose as it is sent: position in centimetres, yaw in hundredths of a degree, time in milliseconds.
    struct WirePose {
        Vector3Int position;
        int32_t yaw = 0, time = 0;
    };

    static WirePose Rounded(const DirectSyncObjectStateComponent& pose) {
        return {ToUnits(pose.Pos, 100), ConvertFloat2Int32(pose.RotEuler.y, 100),
                ToMilliseconds(pose.fLastSyncTimeStamp)};
    }

    /// Returns a message with the difference between two poses.
    static auto DifferenceOf(const WirePose& now, const WirePose& base) {
        auto message = ProtoFactory::Get<PbProtocol::Battle2C3PMoveStateNotify>();
        ToWire(now.position - base.position, message->pos.Make());
        message->viewYRot = WrappingSubtract(now.yaw, base.yaw);
        message->timeStamp = WrappingSubtract(now.time, base.time);
        return message;
    }

    /// Sends the object's pose to the other clients if it has changed.
    static void SendSyncState(const GameEntity& entity) {
        const TransformComponent& transform = *entity.transformComponent();
        if (HasState(entity, State::Dead) || !transform.GetRoot()) return;
        const auto* forward = entity.forwardComponent();
        if (!forward) return Debug::LogError("forwardComponent == null");
        DirectSyncObjectStateComponent& sent = *entity.directSyncObjectStateComponent();
        if (transform.GetPosition() == sent.Pos && forward->GetEulerAngle() == sent.RotEuler) return;

        // The first message contains the complete pose. Later ones only contain the differences from the last message,
        // except for the football, whose messages are always complete.
        const bool isFirst = !sent.DeltaCompress;
        const bool sendsDifferences = !isFirst && !entity.HasComponent<FootBallComponent>();
        const WirePose base = sendsDifferences ? Rounded(sent) : WirePose();
        sent.DeltaCompress = true;
        sent.Pos = transform.GetPosition();
        sent.RotEuler = forward->GetEulerAngle();
        sent.fLastSyncTimeStamp = TimeManager::GetSimulationTime();

        auto message = DifferenceOf(Rounded(sent), base);
        message->index = static_cast<int32_t>(entity.Index());
        message->deltaCompressDisable = !sendsDifferences;
        Send(std::move(message));
    }
};

REGISTER_SYSTEM(DirectSyncObjectSendSystem)

}  // namespace Quillory
