#pragma once

#include "engine/timeline/PlayableDirector.h"

namespace Quillory {

enum class EOperationType : int32_t { EOT_OPEN = 1, EOT_CLOSE = 2, EOT_GFX = 3 };

/// Three sets of timelines for a panel or an effect. If an entry of a set is missing, later entries are neither played
/// nor stopped.
class TimelineOperation final : public Component {
public:
    std::vector<Ref<PlayableDirector>> m_kOpenDirectorlist, m_kCloseDirectorlist, m_kGfxDirectorlist;

    FIELDS(TimelineOperation, m_kOpenDirectorlist, m_kCloseDirectorlist, m_kGfxDirectorlist)

    std::span<const Ref<PlayableDirector>> GetDirectors(EOperationType type) const;
    /// Plays a set. Calls `onComplete` when the last timeline with a nonzero duration stops; never if an entry is
    /// missing.
    void Play(EOperationType type, const PlayableDirector::Listener& onComplete = {});
    void Stop(EOperationType type);
    /// `IsStop` and `IsPlaying` are both true for an empty set.
    bool IsStop(EOperationType type) const;
    bool IsPlaying(EOperationType type) const;
};

}  // namespace Quillory
