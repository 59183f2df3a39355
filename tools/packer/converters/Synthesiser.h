#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Quillory {

constexpr int kSynthesisRate = 44100;

/// Returns the mono samples, -1 to 1, of a ".sound" file (see docs/content.md). The same text always gives the same
/// samples. Throws `Error` with the line and the reason if it is invalid.
std::vector<float> Synthesise(std::string_view text);
/// Returns the samples as a 16-bit WAV file.
std::string EncodeWav(const std::vector<float>& samples);

}  // namespace Quillory
