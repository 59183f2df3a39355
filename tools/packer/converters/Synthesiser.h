#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Quillory {

constexpr int kSynthesisRate = 44100;

/// The mono samples, -1 to 1, of a ".sound" text (docs/content.md); the same on every run. Throws `Error` with the line
/// and the reason.
std::vector<float> Synthesise(std::string_view text);
/// A WAV file of 16 bits.
std::string WavOf(const std::vector<float>& samples);

}  // namespace Quillory
