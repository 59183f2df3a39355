#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/views/ActorView.h"
#include "battle/match/loading/ActionPreload.h"
#include "engine/base/Debug.h"
#include "engine/base/Format.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

/// What to do if the bone already has this effect.
enum class AddWidgetMode {
    /// Replace the old effect.
    DelOldThenNew,
    /// Add another one.
    New,
    /// Reuse the old effect, but with the node's pose.
    NoneWhenOldExist,
    /// Replace the old effect, like `DelOldThenNew`. Despite the name, it isn't restored.
    ReplaceOldRestoreWhenExit
};

struct AddWidgetNodeAttribute : ActionNodeAttribute {
    AddWidgetMode mode = AddWidgetMode::DelOldThenNew;
    /// Asset path of the effect.
    std::string WidgePath;
    /// Path of the bone in the hierarchy of the actor's model. If empty, the effect is attached to the model itself.
    std::string boneName;
    Vector3 position, rotation, scale = Vector3::One();
    /// Name to give to the effect's object. If empty, the object is named after the effect's path. Other nodes only
    /// search for this default name, so they can't find an effect with a different one.
    std::string nodeName;
    /// Whether the bone belongs to the exoskeleton instead of the actor's model.
    bool isExoskeletonRoot = false;
    bool bChangeEffectColor = false;
    FIELDS(AddWidgetNodeAttribute, mode, WidgePath, boneName, position, rotation, scale, nodeName, isExoskeletonRoot,
           bChangeEffectColor)
};

/// Attaches an effect to one of the actor's bones while the node runs. If the node reused an effect that was already on
/// the bone, that effect stays.
class AddWidgetNode final : public ActionNode<EActionNodeType_AddWidgetNode, AddWidgetNodeAttribute>,
                            public IPreloadable {
    std::string Info() const override { return Format("挂载特效{0}", attribute().WidgePath); }

    void Preload(ActionPreload& load) const override { load.Objects(attribute().WidgePath); }

    /// Attaches the effect to a bone of the actor or, depending on `mode`, reuses the one that is already there.
    void OnStart(GameEntity& actor) override {
        const auto* visual = actor.renderTransformComponent();
        Transform* bone = visual && visual->actorModel ? FindBone(*visual) : nullptr;
        if (!bone) return;

        const auto& record = attribute();
        // Only finds effects with the default name, which is their path.
        const bool mayReuse = record.mode == AddWidgetMode::NoneWhenOldExist && !record.WidgePath.empty();
        const Transform* old = mayReuse ? bone->Find(record.WidgePath) : nullptr;
        SceneObject* object = old ? Reuse(old->Object(), *bone) : AttachNew(actor, *bone);
        if (object) object->SetName(record.nodeName.empty() ? record.WidgePath : record.nodeName);
    }

    void OnStop() override { ReleaseEffect(widge); }

    Transform* FindBone(const RenderTransformComponent& visual) const {
        const auto& record = attribute();
        Transform* base = record.isExoskeletonRoot ? visual.ExoskeletonNode.Get() : &visual.actorModel->GetTransform();
        Transform* bone = base && !record.boneName.empty() ? base->Find(record.boneName) : base;
        if (bone || record.isExoskeletonRoot || !visual.actorView) return bone;

        // Despite its name, this node is a substitute for any bone that the model lacks.
        Transform* substitute = visual.actorView->skateboardBoneNode.Get();
        if (!substitute) Debug::LogError("{0}  not find.attribute.boneName : {0}", record.boneName);
        return substitute;
    }

    SceneObject* Reuse(SceneObject& old, Transform& bone) const {
        const auto& record = attribute();
        if (auto* effects = EffectLevelManager::sharedInstance())
            effects->UpdateEffectInfo(record.WidgePath, &old, bone, record.position, record.scale, record.rotation);
        return &old;
    }

    /// Attaches a new effect. Depending on `mode`, removes the old one first.
    SceneObject* AttachNew(const GameEntity& actor, Transform& bone) {
        const auto& record = attribute();
        const bool keepsOld = record.mode == AddWidgetMode::New;
        // Doesn't find an old effect that was renamed to `nodeName`.
        if (!keepsOld) RemoveAttachedEffect(record.WidgePath, bone);

        // The ink channels of the camps 1 and 2 are 0 and 1. Actors without a camp leave no ink (-1).
        const int32_t camp = std::max(CampOf(actor), 0);
        const EffectInk ink{.nInkChannel = camp - 1, .changeEffectColor = record.bChangeEffectColor};
        widge = AttachEffect(record.WidgePath, actor, bone, {record.position, record.rotation, record.scale}, ink);
        if (!widge) {
            Debug::LogWarning("AddWidgetNode AddEffect failed. path:{0} , Action = {1}", record.WidgePath,
                              actionContext->actionID);
        }
        return widge.Get();
    }

    EffectHandle widge;
};

}  // namespace

REGISTER_NODE(AddWidgetNode)

}  // namespace Quillory
