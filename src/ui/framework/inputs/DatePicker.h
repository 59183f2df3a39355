#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// One column of a picker of year and month, on an object named "year" or "month". Its children are labels, each named
/// by its offset from the cursor.
class DatePicker final : public Component {
public:
    /// What all pickers share: `Runtime::State<DatePicker::Shared>()`.
    struct Shared {
        /// The picker that was made last.
        Ref<DatePicker> Singleton;
        int monthValue = 1, yearValue = 1;
        int yearMaxValue = 2019, yearMinValue = 1970;
    };

    /// Writes the labels from the cursors.
    void UpdateTime();
    /// Shows only the third child.
    void HideOther();

    int endYearValue = 2019, startYearValue = 1970;
    int fontSize = 140;

    FIELDS(DatePicker, endYearValue, startYearValue, fontSize)

private:
    void Awake() override;
    void Start() override;

    std::vector<Ref<SceneObject>> monthList;
};

}  // namespace Quillory
