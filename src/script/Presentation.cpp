/*
 * Exports thin wrappers around engine components to the `Util` table. Functions that receive an
 * object look up the component with `ComponentOf`, and the helpers defined here skip their work if
 * it is missing. No state is kept here: it lives in the components. For camera images,
 * `ShowCameraIn` creates a temporary texture, makes it the camera's target and shows it in the
 * image. The script keeps the returned texture, detaches it from camera and image when done, and
 * hands it back through `RelseaRt`.
 */
#include "assets/Assets.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/managers/AppParams.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/render/Camera.h"
#include "engine/render/DebugDraw.h"
#include "engine/render/materials/RenderTexture.h"
#include "engine/scene/SceneObject.h"
#include "engine/timeline/PlayableDirector.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/RawImage.h"
#include "engine/ui/scroll/ScrollRect.h"
#include "render/effects/PlayHelpers.h"
#include "render/effects/TimelineOperation.h"

namespace Quillory {

// Lets the lobby's scripts play animations and particles, and show camera images. Most functions take either a
// component or the object that it is attached to.

namespace {

// Returns null both for a null object and for one without such a component, so callers need only
// one check.
template <class T>
T* ComponentOf(const SceneObject* object) {
    return object ? object->GetComponent<T>() : nullptr;
}

void PlayAnimator(SceneObject* object, const std::string& aniName) {
    Animator* animator = ComponentOf<Animator>(object);
    if (!animator) return;
    // `StopAnimator` disables the component, so it must be enabled again before a new animation
    // can run.
    animator->SetEnabled(true);
    animator->Play(AnimatorId(aniName));
}

// Disables the whole component instead of ending one animation. `PlayAnimator` reverses this.
void StopAnimator(SceneObject* object) {
    if (auto* animator = ComponentOf<Animator>(object)) animator->SetEnabled(false);
}

void SetAnimatorInteger(Transform* tf, const std::string& paramName, int32_t param) {
    if (auto* animator = tf ? ComponentOf<Animator>(&tf->Object()) : nullptr)
        animator->SetInteger(AnimatorId(paramName), param);
}

// If `state` is false, withdraws the trigger instead of setting it.
void SetAnimatorTrigger(Transform* tf, const std::string& paramName, bool state) {
    Animator* animator = tf ? ComponentOf<Animator>(&tf->Object()) : nullptr;
    if (animator) state ? animator->SetTrigger(AnimatorId(paramName)) : animator->ResetTrigger(AnimatorId(paramName));
}

void StopMovement(ScrollRect* view) {
    if (view) view->StopMovement();
}

// Accepts null because the overload for objects passes on the result of `ComponentOf` unchecked.
void PlayOperation(TimelineOperation* operation, EOperationType type) {
    if (operation) operation->Play(type);
}

/// Renders the camera's view into the image. The caller must release the returned texture with `RelseaRt`.
std::shared_ptr<RenderTexture> ShowCameraIn(Camera* camera, RawImage* image) {
    // Without both components nothing is changed, and the script gets no texture to release.
    if (!camera || !image) return nullptr;
    const Rect area = image->Rectangle().GetRect();
    // The texture takes its size from the image's rectangle, so an image of 400 by 300 gets a
    // texture of 400 by 300. The size is fixed at this moment: if the image is resized later, call
    // the function again. That creates a further texture, which has to be released as well.
    camera->target = RenderTexture::GetTemporary(ToInt(area.width), ToInt(area.height), 16);
    image->SetTexture(camera->target);
    return camera->target;
}

std::shared_ptr<RenderTexture> ShowObjectCameraIn(SceneObject* camera, SceneObject* rawImage) {
    return ShowCameraIn(ComponentOf<Camera>(camera), ComponentOf<RawImage>(rawImage));
}

// A null texture leaves the image as it is. To empty the image, use `RelseaRawImage`.
void ShowTextureIn(RenderTexture* rt, SceneObject* rawImage) {
    if (auto* image = ComponentOf<RawImage>(rawImage); image && rt) image->SetTexture(rt);
}

// Shows the target that the camera already has. No texture is created, so the script has nothing
// additional to release.
void RefCameraRenderTexture(SceneObject* camera, SceneObject* rawImage) {
    const Camera* source = ComponentOf<Camera>(camera);
    if (auto* image = ComponentOf<RawImage>(rawImage); image && source) image->SetTexture(source->target);
}

// Only detaches the texture from the camera. An image that shows it keeps it, and the texture
// itself still has to go through `RelseaRt`.
void ClearTarget(Camera* camera) {
    if (camera) camera->target = nullptr;
}

// The counterpart of `ClearTarget` for the image: drops the reference, but doesn't hand back a
// temporary texture.
void RelseaRawImage(SceneObject* go) {
    if (auto* image = ComponentOf<RawImage>(go)) image->SetTexture(nullptr);
}

void SetRawImageColor(SceneObject* go, float r, float g, float b, float a) {
    if (auto* image = ComponentOf<RawImage>(go)) image->SetColor({r, g, b, a});
}

// Replaces the rotation relative to the parent, rather than adding to the current one.
void TurnTo(Transform* transform, const Vector3& localEulerAngles) {
    if (transform) transform->SetLocalEulerAngles(localEulerAngles);
}

// The ray is always opaque red. `duaring` is passed on as the time for which it stays visible.
void DebugDrawRay(float posX, float posY, float posZ, float dirX, float dirY, float dirZ, float duaring) {
    DebugDraw::Ray({posX, posY, posZ}, {dirX, dirY, dirZ}, {1, 0, 0, 1}, duaring);
}

void ReleaseBySign(AssetSign sign) {
    // Does nothing unless assets come from bundles, so scripts can call it in either mode.
    if (AppParams::loadFromBundles) Assets::Unload(sign);
}

}  // namespace

// Functions that are exported several times under one name are overloads: a script calls the one that fits its
// arguments.
SCRIPT_TABLE(Util) {
    // A script may omit the last two arguments of this overload.
    exports
        .Function<Overload<void(Animation*, const std::string&, const OwnedDelegate<void()>&, float, bool)>(
            &PlayAnimation)>("PlayAnimation")
        .Defaults({0, false});
    // `Overload` picks one of the C++ functions that share this name. `&PlayAnimation` alone would
    // be ambiguous.
    exports.Function<Overload<void(SceneObject*)>(&PlayAnimation)>("PlayAnimation");
    // Without a string, the function is exported under its C++ name. Renaming it, or correcting
    // its spelling, would break the scripts that call it.
    exports.Function<&PlayAnimtion>();
    exports.Function<&PlayAnimByFirstFrame>();
    exports.Function<&PlayAnimLastFrame>();
    exports.Function<&PlayAnimLastFrameWithStopOther>();
    exports.Function<&SampleAnimState>();
    exports.Function<&PlayAnimator>();
    exports.Function<&StopAnimator>();
    exports.Function<&SetAnimatorInteger>();
    exports.Function<&SetAnimatorTrigger>();
    exports.Function<&StopMovement>();

    // Particles and timelines.
    exports.Function<Overload<void(SceneObject*, bool)>(&PlayParticle)>("PlayParticle");
    // The type of the second argument decides: `true` selects the overload above, a number such as
    // 2 selects this one.
    exports.Function<Overload<void(SceneObject*, int32_t)>(&PlayParticle)>("PlayParticle");
    exports.Function<&StopParticle>();
    exports.Function<&PlayDirector>();
    exports.Function<[](PlayableDirector& director) { director.Play(); }>("PlayDirector");
    exports.Function<&StopDirector>();
    exports.Function<[](PlayableDirector& director) { director.Stop(); }>("StopDirector");
    exports.Function<&PlayOperation>("PlayTimelineOperation");
    // If the object has no `TimelineOperation`, `PlayOperation` receives null and ignores the
    // call.
    exports.Function<[](SceneObject& object, EOperationType type) {
        PlayOperation(ComponentOf<TimelineOperation>(&object), type);
    }>("PlayTimelineOperation");

    // Camera images and other textures in windows.
    exports.Function<&ShowObjectCameraIn>("RefRenderTexture");
    exports.Function<&ShowCameraIn>("RefRenderTexture");
    // Unlike the two overloads above, this one shows a texture that the script already has and
    // returns nothing.
    exports.Function<&ShowTextureIn>("RefRenderTexture");
    exports.Function<&RefCameraRenderTexture>();
    exports.Function<&ClearTarget>("ReleaseTargettexture");
    exports.Function<[](SceneObject& object) { ClearTarget(ComponentOf<Camera>(&object)); }>("ReleaseTargettexture");
    // Takes the texture that the first two overloads of `RefRenderTexture` return.
    exports.Function<&RenderTexture::ReleaseTemporary>("RelseaRt");
    exports.Function<&RelseaRawImage>();
    exports.Function<&SetRawImageColor>();

    exports.Function<&TurnTo>("SetLocalRotation");
    // Spares scripts from creating a `Vector3` when they have three separate angles.
    exports.Function<[](Transform* transform, float x, float y, float z) {
        TurnTo(transform, {x, y, z});
    }>("SetLocalRotation");
    exports.Function<&DebugDrawRay>();
    exports.Function<&ReleaseBySign>();
}

}  // namespace Quillory
