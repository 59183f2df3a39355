#pragma once

#include "engine/ui/widgets/Track.h"

namespace Quillory {

/// A value from 0 to 1, whose handle is as long as the part of a content that is in view.
class Scrollbar : public Track {
public:
    void SetValue(float value);
    void SetValueWithoutNotify(float value);
    /// The handle's part of the way.
    float Size() const { return Clamp01(mSize); }
    void SetSize(float size);

    FIELDS_AND_BASE(Scrollbar, Track, mValue, mSize)

protected:
    float HandleMiddle() const override { return Clamp01(mValue) * (1 - Size()) + Size() / 2; }
    void MoveHandleTo(float middle) override;
    void ShowValue() override;

private:
    float mValue = 0;
    float mSize = 0.2f;
};

}  // namespace Quillory
