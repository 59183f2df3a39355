#pragma once

#include "engine/ui/widgets/Track.h"

namespace Quillory {

/// A scroll bar with a value from 0 to 1. The length of its handle indicates how much of the content is visible.
class Scrollbar : public Track {
public:
    void SetValue(float value);
    void SetValueWithoutNotify(float value);
    /// Length of the handle as a fraction of the bar.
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
