#pragma once

#include "engine/timeline/PlayableDirector.h"

namespace Quillory {

enum class EOperationType : int32_t { EOT_OPEN = 1, EOT_CLOSE = 2, EOT_GFX = 3 };

/// Three lists of timelines for a panel or an effect: `EOperationType` selects one of them. If an entry of a list is
/// null, later entries are neither played nor stopped.
class TimelineOperation final : public Component {
public:
    std::vector<Ref<PlayableDirector>> m_kOpenDirectorlist, m_kCloseDirectorlist, m_kGfxDirectorlist;

    FIELDS(TimelineOperation, m_kOpenDirectorlist, m_kCloseDirectorlist, m_kGfxDirectorlist)

    std::span<const Ref<PlayableDirector>> GetDirectors(EOperationType type) const;
    /// Plays the timelines of this type, up to the first null entry. Calls `onComplete` when the last timeline with a
    /// nonzero duration stops, but never if an entry of the list is null.
    void Play(EOperationType type, const PlayableDirector::Listener& onComplete = {});
    void Stop(EOperationType type);
    /// If there are no timelines of this type, `IsStop` and `IsPlaying` are both true.
    bool IsStop(EOperationType type) const;
    bool IsPlaying(EOperationType type) const;
};

}  // namespace Quillory
