/*
 * Plays, stops and queries the timelines of one list, which `GetDirectors` selects by operation
 * type. `Play` and `Stop` end at the first null entry, while `IsStop` and `IsPlaying` pass over
 * null entries and look at the rest.
 */
#include "render/effects/TimelineOperation.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

std::span<const Ref<PlayableDirector>> TimelineOperation::GetDirectors(EOperationType type) const {
    switch (type) {
        case EOperationType::EOT_OPEN: return m_kOpenDirectorlist;
        case EOperationType::EOT_CLOSE: return m_kCloseDirectorlist;
        case EOperationType::EOT_GFX: return m_kGfxDirectorlist;
    }
    // Reached for values outside the enum, which then behave like an empty list.
    return {};
}

void TimelineOperation::Play(EOperationType type, const PlayableDirector::Listener& onComplete) {
    Ref<PlayableDirector> last;
    for (const Ref<PlayableDirector>& director : GetDirectors(type)) {
        // A null entry ends the list, and `onComplete` is then never called. This is intended.
        if (!director) return;
        director->Play();
        // This picks the last in list order, not the longest. With durations of 3, 1 and 0
        // seconds, `onComplete` is tied to the second timeline.
        if (director->Duration() > 0) last = director;
    }
    if (last && onComplete) last->AddStopped(onComplete);
}

void TimelineOperation::Stop(EOperationType type) {
    for (const auto& director : GetDirectors(type)) {
        if (!director) return;
        director->Stop();
    }
}

bool TimelineOperation::IsStop(EOperationType type) const {
    return std::ranges::all_of(GetDirectors(type), [](const auto& director) {
        return !director || director->CurrentTime() >= director->Duration() || !director->IsPlaying();
    });
}

// Not the opposite of `IsStop`: for a timeline halted at 2 of 5 seconds, both are true.
bool TimelineOperation::IsPlaying(EOperationType type) const {
    return std::ranges::all_of(GetDirectors(type), [](const auto& director) {
        return !director || director->CurrentTime() < director->Duration();
    });
}

REGISTER_COMPONENT(TimelineOperation)

}  // namespace Quillory
