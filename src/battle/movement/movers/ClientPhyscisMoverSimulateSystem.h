#pragma once

#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Each fixed step: the platforms follow the places that the server has told.
class ClientPhyscisMoverSimulateSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    ClientPhyscisMoverSimulateSystem();

    void FixedExecute() override;

    /// One logic frame along its path, without the server.
    static void UpdatePosLocalPrediction(const GameEntity& entity);
};

}  // namespace Quillory
