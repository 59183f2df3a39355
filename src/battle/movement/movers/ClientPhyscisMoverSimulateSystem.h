#pragma once

#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// In each fixed step, moves the platforms along the positions received from the server.
class ClientPhyscisMoverSimulateSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    ClientPhyscisMoverSimulateSystem();

    void FixedExecute() override;

    /// Moves a platform along its path for one logic frame, without data from the server.
    static void UpdatePosLocalPrediction(const GameEntity& entity);
};

}  // namespace Quillory
