#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/content/FieldList.h"
#include "engine/math/Vector.h"
#include "engine/physics/Contacts.h"

namespace Quillory {

/// A jump pad: throws the local player in an arc to its partner. He neither steers nor uses his skills meanwhile.
class TransferAB final : public Component, public TriggerListener {
public:
    /// Without one it does nothing.
    Ref<TransferAB> partner;
    /// Seconds of flight.
    float time = 2;
    /// The sound of the take-off.
    int32_t m_jumpMusicId = 0;
    /// From the partner to where he lands.
    Vector3 offset;

    FIELDS(TransferAB, partner, time, m_jumpMusicId, offset)

    /// Whether he is in flight from this pad.
    bool existObj(const GameEntity& entity);
    /// The landing.
    void exitTransfer(GameEntity& entity);
    /// The same, whatever pad has thrown him.
    static void EndFlight(GameEntity& entity);

private:
    struct TransforObj {
        EntityRef entity;
        /// At the take-off.
        Vector3 velocity;
        float time = 0;
    };

    void OnTriggerEnter(Collider& other) override;
    void FixedUpdate() override;
    void Update() override;

    void TakeOff(GameEntity& entity, const Vector3& from);
    void HandToSimulation(const GameEntity& entity, const Vector3& velocity) const;
    /// `fly` takes a flight further, and says when it is over.
    template <class Fly>
    void Advance(bool simulated, Fly&& fly);

    std::vector<TransforObj> _targets;
};

}  // namespace Quillory
