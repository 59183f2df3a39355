#pragma once

#include "ShapeModel.h"
#include "engine/content/Json.h"

namespace Quillory {

class ModelLine;

/// Begins a clip, or adds to the last one. False for a command that is none of a clip's.
bool ReadClipLine(ModelLine& line, ShapeModel& model);
/// In the form of an `.anim` file.
Json WriteClip(const ShapeModel::Clip& clip, const ShapeModel& model);

}  // namespace Quillory
