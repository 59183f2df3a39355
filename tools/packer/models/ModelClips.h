#pragma once

#include "ShapeModel.h"
#include "engine/content/Json.h"

namespace Quillory {

class ModelLine;

/// Reads a line that starts a clip or belongs to the last one. Returns false if the command isn't about clips.
bool ReadClipLine(ModelLine& line, ShapeModel& model);
/// Returns the clip in the format of an `.anim` file.
Json WriteClip(const ShapeModel::Clip& clip, const ShapeModel& model);

}  // namespace Quillory
