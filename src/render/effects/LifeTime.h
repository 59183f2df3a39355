#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Destroys its object after some time. Not for pooled objects.
class LifeTime final : public Component {
public:
    /// Seconds until the object is destroyed.
    float m_LifeTime = 0;

    FIELDS(LifeTime, m_LifeTime)

protected:
    void Update() override;

private:
    float m_UseTime = 0;
};

}  // namespace Quillory
