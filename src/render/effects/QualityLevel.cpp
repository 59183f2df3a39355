/*
 * Switches parts of an effect or a scene on or off to suit the current graphics quality. Each
 * record pairs a list of quality levels with a reference to one part. `SetEnable` reads the level
 * from `GlobalConst`, asks each record whether it is on at that level, and passes the answer to
 * the record's `Switch`. This happens in `Awake` and again at each settings event, until
 * `OnDestroy` ends the subscription. Records whose reference is null are skipped.
 */
#include "core/events/Subscriptions.h"
#include "core/managers/GlobalConst.h"
#include "engine/base/Runtime.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/scene/ComponentClass.h"
#include "render/effects/BatchedParticleEmitter.h"

namespace Quillory {

namespace {

struct QualityBase {
    /// Quality levels at which the part is enabled, as `QualityEnum` values. `ULTRA` has no effect here: at that level,
    /// the parts for `HIGH` are enabled.
    std::vector<int32_t> quality;

    FIELDS(QualityBase, quality)

    bool IsOnAt(QualityEnum level) const {
        // Levels are compared as bits, so one entry can stand for several: an entry of 6 matches a
        // level of 2 or of 4. With an empty list, the part is off at every level.
        const auto bit = static_cast<int32_t>(level == QualityEnum::ULTRA ? QualityEnum::HIGH : level);
        return std::ranges::any_of(quality, [&](int32_t bits) { return (bits & bit) != 0; });
    }
};

struct BehaviourLevel : QualityBase {
    Ref<SceneObject> object;
    /// Class name of the component; empty for the object's first component.
    std::string behaviour;

    FIELDS_AND_BASE(BehaviourLevel, QualityBase, object, behaviour)

    void Switch(bool on) const {
        if (!object) return;
        const ComponentClass* type = ComponentClass::Find(behaviour);
        for (const auto& component : object->Components()) {
            // Returns at the first match, so later components of the same class are left alone. If
            // the class name is unknown, `type` is null and nothing is switched.
            if (behaviour.empty() || (type && type->Matches(*component))) return component->SetEnabled(on);
        }
    }
};

struct GameObjectLevel : QualityBase {
    Ref<SceneObject> gameObject;

    FIELDS_AND_BASE(GameObjectLevel, QualityBase, gameObject)

    void Switch(bool on) const {
        if (gameObject) gameObject->SetActive(on);
    }
};

struct ParticleSystemLevel : QualityBase {
    Ref<ParticleSystem> particleSystem;

    FIELDS_AND_BASE(ParticleSystemLevel, QualityBase, particleSystem)

    void Switch(bool on) const {
        // Only the emission flag changes; the system itself is neither stopped nor cleared.
        if (particleSystem) particleSystem->emission.enabled = on;
    }
};

struct EmitterLevel : QualityBase {
    Ref<BatchedParticleEmitter> emitter;

    FIELDS_AND_BASE(EmitterLevel, QualityBase, emitter)

    void Switch(bool on) const {
        if (emitter) emitter->IsEnabled = on;
    }
};

/// Enables and disables parts of an effect or a scene, depending on the quality level.
class QualityLevel final : public Component {
public:
    std::vector<BehaviourLevel> behaviours;
    std::vector<GameObjectLevel> gameObjects;
    std::vector<ParticleSystemLevel> particleSystems;
    std::vector<EmitterLevel> emitters;

    FIELDS(QualityLevel, behaviours, gameObjects, particleSystems, emitters)

protected:
    void Awake() override {
        SetEnable();
        mEvents.Listen(Quillory_ECS_UI_SettingGraphChange, Bind<&QualityLevel::OnEventHandler>(this));
    }
    void OnDestroy() override { mEvents.Clear(); }

private:
    // The event's content is ignored. `CurQuality` must therefore already hold the new level when
    // the event is sent.
    void OnEventHandler(const Event&) { SetEnable(); }

    void SetEnable() {
        const QualityEnum level = Runtime::State<GlobalConst>().CurQuality;
        // Generic, because the record types have no common virtual `Switch`.
        const auto apply = [&](const auto& records) {
            for (const auto& record : records) record.Switch(record.IsOnAt(level));
        };
        // If several records refer to the same part, the last one applied decides, since each
        // `Switch` overwrites the state.
        apply(behaviours);
        apply(gameObjects);
        apply(particleSystems);
        apply(emitters);
    }

    Subscriptions mEvents;
};

}  // namespace

REGISTER_COMPONENT(QualityLevel)

}  // namespace Quillory
