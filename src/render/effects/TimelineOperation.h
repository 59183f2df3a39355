#pragma once

#include "engine/timeline/PlayableDirector.h"

namespace Quillory {

enum class EOperationType : int32_t { EOT_OPEN = 1, EOT_CLOSE = 2, EOT_GFX = 3 };

/// The timelines of a panel or an effect in three sets, each played as a whole. A set ends at its first missing entry.
class TimelineOperation final : public Component {
public:
    std::vector<Ref<PlayableDirector>> m_kOpenDirectorlist, m_kCloseDirectorlist, m_kGfxDirectorlist;

    FIELDS(TimelineOperation, m_kOpenDirectorlist, m_kCloseDirectorlist, m_kGfxDirectorlist)

    std::span<const Ref<PlayableDirector>> GetDirectors(EOperationType type) const;
    /// Plays the set. The callback hears the end of its last timeline that has a length, unless an entry is missing.
    void Play(EOperationType type, const PlayableDirector::Listener& onComplete = {});
    void Stop(EOperationType type);
    /// `IsStop` and `IsPlaying` are both true for an empty set.
    bool IsStop(EOperationType type) const;
    bool IsPlaying(EOperationType type) const;
};

}  // namespace Quillory
