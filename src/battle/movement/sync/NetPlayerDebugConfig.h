#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Developer settings for the playback of a remote player.
class NetPlayerDebugConfig final : public Component {
public:
    /// Factor by which playback is slowed down.
    float m_fNetSyncTimeScale = 1;
    bool m_bEnableControlPoint = true;
    bool m_bShowStateProxy = true;
    float m_fNetLatency = 0;

    FIELDS(NetPlayerDebugConfig, m_fNetSyncTimeScale, m_bEnableControlPoint, m_bShowStateProxy, m_fNetLatency)
};

}  // namespace Quillory
