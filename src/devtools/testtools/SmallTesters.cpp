#include "battle/GameLayers.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/movement/sync/CompressionUtility.h"
#include "core/collections/ArrayPool.h"
#include "engine/animation/MeshAnimator.h"
#include "engine/application/Application.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/DebugDraw.h"
#include "engine/scene/ComponentClass.h"
#include "engine/text/TextGenerator.h"

// Test components for individual features. Their methods are called by messages or buttons.

namespace Quillory::TestTools {

/// Plays the baked animations of a monster.
class MeshAnimatorTest final : public Component {
public:
    Ref<SceneObject> animatorRoot;
    FIELDS(MeshAnimatorTest, animatorRoot)

    void PlayAnimation_Idle1() { Play(Clips::MeshAnimIdle_1); }
    void PlayAnimation_Walk1() { Play(Clips::MeshAnimWalk_1); }
    void PlayAnimation_Run1() { Play(Clips::MeshAnimRun_1); }
    void PlayAnimation_Hurt1() { Play(Clips::MeshAnimHurt_1); }
    void PlayAnimation_Dead1() { Play(Clips::MeshAnimDead_1); }
    void PlayAnimation_Attack1() { Play(Clips::MeshAnimAttack_1); }
    void PlayAnimation_Fall() { Play(Clips::MeshAnimFall_1); }
    void PlayAnimation_FallEnd() { Play(Clips::MeshAnimFallEnd_1); }
    void PlayAnimation_LyingLoop() { Play(Clips::MeshAnimLyingLoop_1); }
    void PlayAnimation_GetUp() { Play(Clips::MeshAnimGetUp_1); }
    METHODS(MeshAnimatorTest, PlayAnimation_Idle1, PlayAnimation_Walk1, PlayAnimation_Run1, PlayAnimation_Hurt1,
            PlayAnimation_Dead1, PlayAnimation_Attack1, PlayAnimation_Fall, PlayAnimation_FallEnd,
            PlayAnimation_LyingLoop, PlayAnimation_GetUp)

protected:
    void Start() override { animator = animatorRoot->GetComponent<MeshAnimator>(); }

private:
    using Clips = PVE2GamePlayConstant;

    void Play(std::string_view clip) {
        if (!animator) return;
        animator->Restart();
        animator->Play(clip);
    }

    Ref<MeshAnimator> animator;
};

/// Knocks its object away from an attacker, and measures the flight.
class PhysicsSimTest final : public Component {
public:
    Ref<Transform> attacker;
    /// Upward angle of the knockback in degrees. The direction is rotated around the world's x axis, so a knockback
    /// along that axis stays horizontal.
    float upAngle = 65;
    float mass = 1, force = 10;
    float MaxHeight = 0, MaxDistance = 0;
    FIELDS(PhysicsSimTest, attacker, upAngle, mass, force, MaxHeight, MaxDistance)

    /// Starts the knockback.
    void InitPhysicsSim() {
        Object().SetActive(true);
        rigidBody->SetMass(mass);
        rigidBody->SetUseGravity(true);
        const Vector3 fromAttacker = GetTransform().Position() - attacker->Position();
        Vector3 direction = ProjectOnPlane(fromAttacker, Vector3::Up()).Normalized();
        // Rotate the direction upwards, unless it is sideways. The sign depends on whether it points forward or back.
        const bool pointsBack = Angle(direction, Vector3::Forward()) > 90;
        direction = Quaternion::AngleAxis(pointsBack ? upAngle : -upAngle, Vector3::Right()) * direction;
        DebugDraw::Ray(GetTransform().Position(), direction * 6, {1, 0, 0}, 10);
        rigidBody->AddForce(direction * force, ForceMode::Impulse);
        bInSim = true;  // Until `Reset` is called.
    }
    void Reset() {
        GetTransform().SetPositionAndRotation(originalPos, {});
        rigidBody->SetUseGravity(false);
        rigidBody->SetVelocity({});
        rigidBody->SetAngularVelocity({});
        bInSim = false;
        MaxHeight = MaxDistance = 0;
    }
    METHODS(PhysicsSimTest, InitPhysicsSim, Reset)

protected:
    void Start() override {
        originalPos = GetTransform().Position();
        rigidBody = &Object().GetOrAddComponent<Rigidbody>();
        rigidBody->SetUseGravity(false);
        Application::Current().targetFrameRate = 60;
    }
    void Update() override {
        if (!bInSim) return;
        MaxDistance = std::max(MaxDistance, Distance(GetTransform().Position(), originalPos));
        MaxHeight = std::max(MaxHeight, GetTransform().Position().y);
    }

private:
    Ref<Rigidbody> rigidBody;
    Vector3 originalPos;
    bool bInSim = false;
};

/// Draws a shot from a server's log whenever `ShootPos` changes. The line is blue if the shot doesn't hit the ground.
class ServerRayVisualizer final : public Component {
public:
    Vector3 ShootPos, ShootDir;
    float Duration = 100, Distance = 100;
    Color LineColor{1, 0, 0};
    FIELDS(ServerRayVisualizer, ShootPos, ShootDir, Duration, Distance, LineColor)

protected:
    void Update() override {
        if (m_kPrevPos == ShootPos) return;
        m_kPrevPos = ShootPos;
        const Vector3 origin = ShootPos - ShootDir * 0.1f;
        const bool hit = Physics::Raycast(origin, ShootDir, Distance, {BattleLayers()._groundMask});
        DebugDraw::Line(origin, ShootPos + ShootDir * Distance, hit ? LineColor : Color{0, 0, 1}, Duration);
    }

private:
    Vector3 m_kPrevPos;
};

/// Allocates arrays with and without a pool, to compare them in a profiler.
class PerfTest final : public Component {
public:
    using Record = TextGenerator::CharacterInfo;

    void TestAlloc1() {
        constexpr int kMaxArrayLength = 128, kMaxArraysPerLength = 512;
        auto* pool = ArrayPool<Record>::CreateSmallPool(kMaxArrayLength, kMaxArraysPerLength);
        if (!pool) return;

        // Borrow and return arrays of two lengths. Then use up the returned arrays of length 2.
        constexpr int kArrays = 70;
        for (const int length : {2, 4}) {
            std::vector<std::vector<Record>> rented;
            for (int i = 0; i < kArrays; ++i) rented.push_back(pool->Rent(length));
            for (auto& array : rented) pool->Return(std::move(array));
        }
        for (int i = 0; i < kArrays; ++i) pool->Rent(2);

        // Use a plain array without a pool, for comparison.
        CreateDirectBuffer(1024);
        for (int i = 0; i < 16 * 16; ++i) GetBufferDirect(16)[i % 16].width = 'x';
    }
    void CreateDirectBuffer(size_t length) { m_kBuffer.assign(length, {}); }
    std::span<Record> GetBufferDirect(size_t /*length*/) { return m_kBuffer; }
    void Test1() {
        for (Record& record : std::vector<Record>(100)) ++record.width;
    }
    METHODS(PerfTest, Test1)

protected:
    void Start() override { TestAlloc1(); }

private:
    std::vector<Record> m_kBuffer;
};

class TestNetworkCompressionMono final : public Component {
protected:
    void Start() override { CompressionUtility::TestCompressionSkillState(); }
};

/// Does nothing. It exists because test scenes may refer to it.
class NewBehaviourScript final : public Component {};

REGISTER_COMPONENT(MeshAnimatorTest)
REGISTER_COMPONENT(PhysicsSimTest)
REGISTER_COMPONENT(ServerRayVisualizer)
REGISTER_COMPONENT(PerfTest)
REGISTER_COMPONENT(TestNetworkCompressionMono)
REGISTER_COMPONENT(NewBehaviourScript)

}  // namespace Quillory::TestTools
