#pragma once

#include "engine/text/Label.h"
#include "engine/text/TextGenerator.h"

namespace Quillory {

/// The plain label: tags b, i, size and color. Its mesh has four vertices for each UTF-16 unit of the text.
class Text : public Label {
public:
    /// Of the text as it is now; good until the next call.
    const TextGenerator& Generator() const;

protected:
    void OnPopulateMesh(VertexStream& mesh) override;

private:
    mutable TextGenerator mGenerator;
};

}  // namespace Quillory
