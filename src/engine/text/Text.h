#pragma once

#include "engine/text/Label.h"
#include "engine/text/TextGenerator.h"

namespace Quillory {

/// A plain label that supports the tags b, i, size and color. Its mesh has four vertices for each UTF-16 unit of the
/// text.
class Text : public Label {
public:
    /// Returns the generator for the current text. Valid until the next call.
    const TextGenerator& Generator() const;

protected:
    void OnPopulateMesh(VertexStream& mesh) override;

private:
    mutable TextGenerator mGenerator;
};

}  // namespace Quillory
