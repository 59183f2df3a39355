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
        std::optional<AnimatedProperty> property;
        if (InMask(track.path, mask) && !track.keys.empty()) property = AnimatedProperty::Find(track, root);
        if (!property) {
            bound.slots.push_back(BoundClip::kNoSlot);
            continue;
        }
        // All clips that animate the same property share a slot. The first one also stores the original value.
        const size_t slot = std::ranges::find(mSlots, *property, &Slot::property) - mSlots.begin();
        if (slot == mSlots.size()) mSlots.push_back({.property = *property, .rest = property->Read()});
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
        const bool isInLayer = slot.weight != 0;
        if (!isInLayer) continue;
        // The part of the new value that comes from this layer. The rest comes from the layers below. The weights of
        // the layer's clips add up to less than 1 if, for example, its only clip is fading in.
        const float share = Clamp01(slot.weight) * Clamp01(weight);
        if (share > 0) {
            const bool rotation = slot.property.IsRotation();
            const Value below = slot.moved ? slot.mixed : slot.rest;
            // Blended quaternions are only normalized when they are written to the object.
            slot.mixed = {};
            // `sum` is the sum of all values, multiplied by their weights. Dividing by `slot.weight` gives the average.
            AddTo(slot.mixed, slot.sum, share / slot.weight, rotation);
            if (share < 1) AddTo(slot.mixed, below, 1 - share, rotation);
            slot.moved = true;
        }
        slot.sum = {};
        slot.weight = 0;
    }
}

void Pose::Apply(Unanimated unanimated) {
    for (size_t i = 0; i < mSlots.size(); ++i) {
        Slot& slot = mSlots[i];
        const bool isMoved = slot.moved;
        const bool mustRestore = !isMoved && slot.wasMoved && unanimated == Unanimated::Restore;
        // Start the next step.
        slot.wasMoved = isMoved;
        slot.moved = false;
        if (!isMoved && !mustRestore) continue;

        // Copy both first. Writing may run callbacks, which may bind further clips, and thereby move the slots in
        // memory.
        const AnimatedProperty property = slot.property;
        const Value value = isMoved ? slot.mixed : slot.rest;
        property.Write(value);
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
