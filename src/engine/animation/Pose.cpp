#include "engine/animation/Pose.h"

#include <numeric>

namespace Quillory {

namespace {

bool InMask(std::string_view path, std::span<const std::string> mask) {
    return mask.empty() || std::ranges::any_of(mask, [&](const std::string& top) {
               return top == "." || (path.starts_with(top) && (path.size() == top.size() || path[top.size()] == '/'));
           });
}

/// Number of clips whose events can be queued in one frame without allocating memory.
constexpr size_t kUsualClipsAtOnce = 4;

}  // namespace

BoundClip Pose::Bind(std::shared_ptr<const AnimationClip> clip, SceneObject& root, std::span<const std::string> mask) {
    BoundClip bound{std::move(clip), {}};
    if (!bound.clip) return bound;
    bound.slots.reserve(bound.clip->tracks.size());
    for (const AnimationTrack& track : bound.clip->tracks) {
        const auto property =
            InMask(track.path, mask) && !track.keys.empty() ? AnimatedProperty::Find(track, root) : std::nullopt;
        const size_t slot =
            property ? std::ranges::find(mSlots, *property, &Slot::property) - mSlots.begin() : BoundClip::kNoSlot;
        if (slot == mSlots.size()) mSlots.push_back({*property, property->Read()});
        bound.slots.push_back(static_cast<uint32_t>(slot));
    }
    return bound;
}

void Pose::AddTo(Value& sum, const Value& value, float weight, bool rotation) {
    // A quaternion and its negative are the same rotation. Add the one closer to the sum, so that the blend takes the
    // shorter path.
    if (rotation && std::inner_product(sum.begin(), sum.end(), value.begin(), 0.0f) < 0) weight = -weight;
    for (size_t n = 0; n < sum.size(); ++n) sum[n] += value[n] * weight;
}

void Pose::Add(const BoundClip& bound, float time, float weight) {
    if (!(weight > 0)) return;
    for (size_t i = 0; i < bound.slots.size(); ++i) {
        if (bound.slots[i] >= mSlots.size()) continue;
        Slot& slot = mSlots[bound.slots[i]];
        AddTo(slot.sum, slot.property.FromTrack(bound.clip->tracks[i], time), weight, slot.property.IsRotation());
        slot.weight += weight;
    }
}

void Pose::EndLayer(float weight) {
    for (Slot& slot : mSlots) {
        if (slot.weight == 0) continue;
        const float share = Clamp01(slot.weight) * Clamp01(weight);
        if (share > 0) {
            const bool rotation = slot.property.IsRotation();
            Value mixed{};
            AddTo(mixed, slot.sum, share / slot.weight, rotation);
            if (share < 1) AddTo(mixed, slot.moved ? slot.mixed : slot.rest, 1 - share, rotation);
            slot.mixed = mixed;
            slot.moved = true;
        }
        slot.sum = {};
        slot.weight = 0;
    }
}

void Pose::Apply(Unanimated unanimated) {
    for (size_t i = 0; i < mSlots.size(); ++i) {
        Slot& slot = mSlots[i];
        const bool moved = std::exchange(slot.moved, false), wasMoved = std::exchange(slot.wasMoved, moved);
        if (!moved && !(wasMoved && unanimated == Unanimated::Restore)) continue;
        AnimatedProperty(slot.property).Write(Value(moved ? slot.mixed : slot.rest));
    }
}

void Pose::Restore() {
    for (Slot& slot : mSlots) slot.moved = false;
    Apply(Unanimated::Restore);
}

void EventQueue::Collect(const std::shared_ptr<const AnimationClip>& clip, double from, double to, bool loops) {
    if (!clip) return;
    const size_t before = mEvents.size();
    clip->EventsBetween(from, to, loops, mEvents);
    if (mEvents.size() > before) mKept.push_back(clip);
}

void EventQueue::Send(Ref<SceneObject> receiver) {
    // If an event handler has called this function, the outer call also sends the new events.
    if (std::exchange(mSending, true)) return;
    for (size_t i = 0; i < mEvents.size() && receiver; ++i)
        receiver->SendMessage(mEvents[i]->call, mEvents[i]->argument);
    mEvents.clear();
    mKept.clear();
    mSending = false;
}

void EventQueue::Reserve(const AnimationClip& clip) {
    if (clip.events.empty()) return;
    mEvents.reserve(clip.events.size() * kUsualClipsAtOnce);
    mKept.reserve(kUsualClipsAtOnce);
}

float TimeInClip(double time, float length, bool loops) {
    if (!(length > 0) || !std::isfinite(time)) return 0;
    return static_cast<float>(loops ? time - std::floor(time / length) * length : std::clamp<double>(time, 0, length));
}

}  // namespace Quillory
