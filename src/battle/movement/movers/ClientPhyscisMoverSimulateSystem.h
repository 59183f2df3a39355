#pragma once

#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Lets the platforms follow the places that the server has told, in each fixed step.
class ClientPhyscisMoverSimulateSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    ClientPhyscisMoverSimulateSystem();

    void FixedExecute() override;

    /// Moves a platform one logic frame along its path, without the server.
    static void UpdatePosLocalPrediction(const GameEntity& entity);
};

}  // namespace Quillory
