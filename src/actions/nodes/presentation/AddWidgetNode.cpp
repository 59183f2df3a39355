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

/// What to do if the bone already has this effect. `ReplaceOldRestoreWhenExit` doesn't restore the old effect, so it
/// works like `DelOldThenNew`.
enum class AddWidgetMode { DelOldThenNew, New, NoneWhenOldExist, ReplaceOldRestoreWhenExit };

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

    void OnStart(GameEntity& actor) override {
        const auto* visual = actor.renderTransformComponent();
        Transform* bone = visual && visual->actorModel ? FindBone(*visual) : nullptr;
        if (!bone) return;
        const auto& record = attribute();
        const bool reuses = record.mode == AddWidgetMode::NoneWhenOldExist && !record.WidgePath.empty();
        const Transform* old = reuses ? bone->Find(record.WidgePath) : nullptr;
        SceneObject* object = old ? Reuse(old->Object(), *bone) : AttachNew(actor, *bone);
        if (object) object->SetName(record.nodeName.empty() ? record.WidgePath : record.nodeName);
    }

    void OnStop() override { ReleaseEffect(widge); }

    Transform* FindBone(const RenderTransformComponent& visual) const {
        const auto& record = attribute();
        Transform* base = record.isExoskeletonRoot ? visual.ExoskeletonNode.Get() : &visual.actorModel->GetTransform();
        Transform* bone = base && !record.boneName.empty() ? base->Find(record.boneName) : base;
        if (bone || record.isExoskeletonRoot || !visual.actorView) return bone;
        if (!visual.actorView->skateboardBoneNode)
            Debug::LogError("{0}  not find.attribute.boneName : {0}", record.boneName);
        return visual.actorView->skateboardBoneNode.Get();
    }

    SceneObject* Reuse(SceneObject& old, Transform& bone) const {
        const auto& record = attribute();
        if (auto* effects = EffectLevelManager::sharedInstance())
            effects->UpdateEffectInfo(record.WidgePath, &old, bone, record.position, record.scale, record.rotation);
        return &old;
    }

    SceneObject* AttachNew(const GameEntity& actor, Transform& bone) {
        const auto& record = attribute();
        if (record.mode != AddWidgetMode::New) RemoveAttachedEffect(record.WidgePath, bone);
        const auto* data = actor.actorDataComponent();
        widge = AttachEffect(record.WidgePath, actor, bone, {record.position, record.rotation, record.scale},
                             {data ? std::max(data->Camp, 0) - 1 : -1, record.bChangeEffectColor});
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
