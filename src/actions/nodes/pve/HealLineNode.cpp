#include <map>

#include "actions/nodes/base/NodeEffects.h"
#include "actions/nodes/pve/SkillNodes.h"
#include "assets/pools/PoolHandle.h"
#include "battle/ActorHelpers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/match/loading/ActionPreload.h"
#include "battle/movement/TransformComponent.h"
#include "core/managers/Manager.h"
#include "ecs/world/WorldModule.h"
#include "engine/render/Mesh.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/TablesAToF.h"
#include "render/audio/AudioManager.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct HealLineNodeAttribute : ActionNodeAttribute {
    int32_t serach_range = 10;
    /// Half the height of the beam in metres.
    float Width = 0.5f;
    /// Height of the beam's end above the ally's position.
    float height1 = 0.3f;
    /// Height of the beam's end above the healer's position.
    float height2 = 0.7f;
    /// Asset path of an object template with a mesh of at least four vertices.
    std::string prefabPath;
    int32_t healClipID = 0;
    float audioDistance = 10;
    FIELDS(HealLineNodeAttribute, serach_range, Width, height1, height2, prefabPath, healClipID, audioDistance)
};

/// Draws a beam from the actor to each injured ally in range, unless another healer is nearer to the ally. Plays a
/// sound while any beam is visible.
class HealLineNode final : public ActionNode<EActionNodeType_HealLineNode, HealLineNodeAttribute>, public IPreloadable {
    /// Position of beams that are currently not shown.
    static constexpr Vector3 kHidden{-5000, -5000, -5000};
    /// The beam is a rectangle. Its corners are the first four vertices of the mesh.
    static constexpr size_t kCornerCount = 4;

    struct Beam {
        EntityRef ally;
        PooledObject object;
        /// This beam's own copy of the mesh.
        std::shared_ptr<Mesh> mesh;
    };

    void Preload(ActionPreload& load) const override { load.Objects(attribute().prefabPath, 3); }

    void OnStart(GameEntity& actor) override { mHealer = actor.Index(); }

    void OnTick(GameEntity& healer) override {
        std::erase_if(playerMap, [](const auto& entry) { return !entry.second.ally; });
        bool shown = false;
        for (GameEntity& other : Crowd::World().GetEntities()) {
            if (IsAlly(other, healer)) shown |= UpdateBeam(other, healer);
        }
        if (!shown) StopSound();
        else if (!mSound) StartSound(healer);
    }

    void OnStop() override {
        for (const auto& [index, beam] : playerMap) {
            auto* transform = beam.ally ? beam.ally->transformComponent() : nullptr;
            if (transform && transform->HealCycleIndex == mHealer) transform->resetHealCycle();
        }
        playerMap.clear();
        StopSound();
    }

    static bool IsAlly(const GameEntity& other, const GameEntity& healer) {
        const auto* data = other.actorDataComponent();
        return data && data->Camp == CampOf(healer) && data->profileData &&
               data->profileData->actor_type == EActorType_Role && other.transformComponent();
    }

    /// Updates the beam to an ally, and returns whether it is visible.
    bool UpdateBeam(GameEntity& ally, const GameEntity& healer) {
        TransformComponent& transform = *ally.transformComponent();
        const float squaredDistance = (PositionOf(healer) - transform.GetPosition()).SquaredLength();
        const auto range = static_cast<float>(attribute().serach_range);
        if (HasState(ally, State::Dead) || squaredDistance > range * range) {
            // Remove the beam, and let any other healer take over.
            const bool hadBeam = playerMap.erase(ally.Index()) > 0;
            if (hadBeam) transform.resetHealCycle();
            return false;
        }
        const Beam* beam = BeamTo(ally);
        if (!beam) return false;

        // If several healers are in range, only the nearest one shows its beam. There is no beam from a healer to
        // itself.
        const bool isSelf = &ally == &healer;
        if (!IsNearestHealer(transform, squaredDistance, isSelf) || ally.actorDataComponent()->IsHpFull()) {
            beam->object->GetTransform().SetPosition(kHidden);
            return false;
        }
        // Other healers compare their own distance with this one, and take over if they are nearer.
        transform.HealCycleNearestDis = squaredDistance;
        PlaceBeam(*beam, transform.GetPosition(), PositionOf(healer));
        return true;
    }

    /// Returns whether this healer is the ally's nearest one, whose index and squared distance are stored in the ally's
    /// `TransformComponent`. If this healer has only just become the nearest one, takes over from the other healer.
    bool IsNearestHealer(TransformComponent& ally, float squaredDistance, bool isSelf) const {
        const bool isNearer = squaredDistance < ally.HealCycleNearestDis;
        if (isNearer && !isSelf) ally.HealCycleIndex = mHealer;
        return ally.HealCycleIndex == mHealer;
    }

    /// Returns the beam to an ally, which may be hidden. Creates it if it doesn't exist yet. Null if the template is
    /// missing or unsuitable.
    const Beam* BeamTo(GameEntity& ally) {
        if (const auto known = playerMap.find(ally.Index()); known != playerMap.end()) return &known->second;
        PooledObject object(attribute().prefabPath);
        auto* renderer = object ? object->GetComponent<MeshRenderer>() : nullptr;
        const auto shared = renderer ? renderer->mesh.Share() : nullptr;
        if (!shared || shared->VertexCount() < kCornerCount) return nullptr;

        // Copy the mesh, because each beam changes its vertices.
        const auto mesh = std::make_shared<Mesh>(shared->Data());
        renderer->mesh = mesh;
        Beam& beam = playerMap[ally.Index()];
        beam = {.ally = &ally, .object = std::move(object), .mesh = mesh};
        return &beam;
    }

    /// Makes the beam connect the two actors. The beam is a vertical strip with four corners.
    void PlaceBeam(const Beam& beam, const Vector3& ally, const Vector3& healer) const {
        const Vector3 allyEnd = ally + Vector3::Up() * attribute().height1;
        const Vector3 healerEnd = healer + Vector3::Up() * attribute().height2;
        // Despite its name, `Width` is half the height of the beam.
        const Vector3 halfHeight = Vector3::Up() * attribute().Width;

        // The beam's object is at the ally's end. It is assumed not to be rotated. The vertices are in its local space.
        Transform& transform = beam.object->GetTransform();
        transform.SetPosition(allyEnd);
        beam.mesh->Edit([&](MeshData& data) {
            data.vertices[0] = -halfHeight;
            data.vertices[1] = halfHeight;
            data.vertices[2] = transform.InverseTransformPoint(healerEnd - halfHeight);
            data.vertices[3] = transform.InverseTransformPoint(healerEnd + halfHeight);
        });
    }

    void StartSound(const GameEntity& healer) {
        mSound =
            PlayNodeSound(attribute().healClipID, PositionOf(healer), /*byOtherPlayer=*/true, attribute().audioDistance,
                          /*loop=*/true);
    }

    void StopSound() {
        auto* audio = Manager::Get<AudioManager>();
        if (audio && mSound) audio->StopAudioByTag(*mSound);
        mSound.reset();
    }

    /// Entity index of the actor that runs the node.
    uint64_t mHealer = 0;
    /// Maps an ally's entity index to the beam between the healer and this ally.
    std::map<uint64_t, Beam> playerMap;
    /// Tag of the playing sound. Nullopt if no sound is playing.
    std::optional<uint32_t> mSound;
};

}  // namespace

REGISTER_NODE(HealLineNode)

}  // namespace Quillory
