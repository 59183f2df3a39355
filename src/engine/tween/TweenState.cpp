#include "engine/tween/TweenState.h"

#include "engine/base/CallGuarded.h"
#include "engine/math/Numbers.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

namespace {

/// Tolerance for rounding errors, in seconds.
constexpr double kTweenSlack = 1e-6;

}  // namespace

float Eased(Ease ease, float part) {
    const float t = Clamp01(part);
    switch (ease) {
        case Ease::Linear: return t;
        case Ease::InOutQuad: return t < 0.5f ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t);
        default: return t * (2 - t);  // `OutQuad` and `Default`.
    }
}

bool TweenState::Orphaned() const {
    return (object && !*object) || (target && !target->Alive());
}

double TweenState::Length() const {
    double length = duration;
    for (const auto& part : parts) length = std::max(length, double(part->at) + part->delay + part->Length());
    return length;
}

void TweenState::Advance(float step) {
    if (Orphaned()) return Kill();
    if (!playing || complete) return;
    elapsed += step;
    Seek(elapsed, Ease::OutQuad);
    if (complete && autoKill) Kill();
}

void TweenState::Seek(double time, Ease defaultEase) {
    if (Orphaned()) Kill();
    if (killed || complete || time + kTweenSlack < delay) return;

    // Frame times may add up to slightly less than the length. With the tolerance, the tween nevertheless ends in the
    // expected frame.
    const double length = Length();
    const bool ends = time - delay + kTweenSlack >= length;
    const float progress = ends ? 1 : static_cast<float>((time - delay) / length);

    // Both branches run setters or callbacks. If one of them kills or rewinds the tween, it isn't complete.
    const uint32_t oldRewinds = mRewinds;
    if (target) Write(Eased(ease == Ease::Default ? defaultEase : ease, progress));
    else SeekParts(length, progress, defaultEase);
    if (!ends || WasInterrupted(oldRewinds)) return;

    complete = true;
    CallGuarded(typeid(Tween), "OnComplete", onComplete);
}

void TweenState::SeekParts(double length, float progress, Ease defaultEase) {
    // If a sequence has its own ease, that applies to the time of the whole sequence. Its parts are then linear by
    // default. Otherwise, they use the same default as the sequence.
    const bool hasOwnEase = ease != Ease::Default;
    const double sequenceTime = length * (hasOwnEase ? Eased(ease, progress) : progress);
    const Ease defaultOfParts = hasOwnEase ? Ease::Linear : defaultEase;

    const uint32_t oldRewinds = mRewinds;
    for (size_t i = 0; i < parts.size() && !WasInterrupted(oldRewinds); ++i) {
        const std::shared_ptr<TweenState> part = parts[i];
        part->Seek(sequenceTime - part->at, defaultOfParts);
    }
}

void TweenState::Write(float progress) {
    try {
        if (!start) start = target->Read();
        // `Read` may call a getter that kills the tween, or destroys the tween's object.
        if (killed || Orphaned()) return;

        Value value;
        for (size_t i = 0; i < value.size(); ++i) {
            const double from = (*start)[i];
            double change = end[i] - from;
            if (isAngle) change = std::remainder(change, 360.0);  // Turn in the shorter direction.
            // At the end, use the exact value, without rounding errors.
            value[i] = progress == 1 ? end[i] : from + change * progress;
        }
        target->Write(value);
    } catch (const std::exception& error) {
        Debug::LogException(error, "Tween");
        Kill();
    }
}

void TweenState::Rewind() {
    if (killed) return;
    // If a callback has called this function, `Seek` is still running, and stops because of this.
    ++mRewinds;
    elapsed = 0;
    complete = false;
    // Go backwards: if several parts change the same value, the start value of the first one must win.
    for (size_t i = parts.size(); i-- > 0;) {
        // Hold a reference, because a setter may run and kill the part.
        const std::shared_ptr<TweenState> part = parts[i];
        part->Rewind();
    }

    // If the tween has already changed its value, restore the start value.
    if (start) Write(0);
}

void TweenState::Kill() {
    if (std::exchange(killed, true)) return;
    for (size_t i = 0; i < parts.size(); ++i) parts[i]->Kill();
    CallGuarded(typeid(Tween), "OnKill", onKill);
}

void TweenState::KillOf(const SceneObject& owner, bool withChildren) {
    if (const SceneObject* tweened = object ? object->Get() : nullptr) {
        if (tweened == &owner || (withChildren && tweened->GetTransform().IsChildOf(owner.GetTransform())))
            return Kill();
    }
    for (size_t i = 0; i < parts.size(); ++i) parts[i]->KillOf(owner, withChildren);
}

bool TweenState::Contains(const TweenState& other) const {
    return this == &other || std::ranges::any_of(parts, [&](const auto& part) { return part->Contains(other); });
}

}  // namespace Quillory
