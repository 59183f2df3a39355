#include "Synthesiser.h"

#include <charconv>
#include <numbers>

#include "core/strings/StringFunctions.h"
#include "engine/base/Error.h"
#include "engine/base/Format.h"

namespace Quillory {

namespace {

constexpr double kTwoPi = 2 * std::numbers::pi;
/// Limits in seconds: `kMaxSoundLength` for a sound, and `kMaxNoteTime` for the total length of its notes. Each note
/// fades out during its last `kEndRamp` seconds, so that it doesn't end with a click.
constexpr double kMaxSoundLength = 120, kMaxNoteTime = 1200, kEndRamp = 0.004;

enum class Wave { Sine, Triangle, Square, Saw, Noise };

/// A frequency that glides from one value to another during a note.
struct Slide {
    double from = 0, to = 0;
};

/// The settings of a layer, which docs/content.md explains.
struct SoundLayer {
    Wave wave = Wave::Sine;
    double at = 0, length = 0, attack = 0.002, fade = 1, gain = 1, step = 0.25, repeat = 1;
    Slide pitch{440, 440}, lowpass, highpass;
};

struct SoundNote {
    SoundLayer layer;
    double start = 0, length = 0;
    uint32_t seed = 0;
};

struct Score {
    double length = 0, peak = 0.9;
    bool loop = false;
    std::vector<SoundNote> notes;
    double noteTime = 0;

    void Add(const SoundLayer& layer, double start, double duration) {
        noteTime += std::max(duration, 0.01);
        if (start + duration > kMaxSoundLength || noteTime > kMaxNoteTime) throw Error("the sound is too long");
        notes.push_back({layer, start, duration, uint32_t(notes.size())});
    }
};

std::string_view TakeSoundWord(std::string_view& line) {
    line.remove_prefix(std::min(line.find_first_not_of(" \t\r"), line.size()));
    const std::string_view word = line.substr(0, line.find_first_of(" \t\r"));
    line.remove_prefix(word.size());
    return word;
}

double NumberIn(std::string_view text, double min, double max) {
    double value = 0;
    const auto [end, failure] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (failure == std::errc() && end == text.data() + text.size() && value >= min && value <= max) return value;
    throw Error(Format("\"{0}\" is not a number from {1} to {2}", text, min, max));
}

/// Reads a frequency such as "440", or a slide such as "440>110".
Slide ReadSlide(std::string_view text) {
    const size_t arrow = text.find('>');
    const double from = NumberIn(text.substr(0, arrow), 1, 20000);
    return {from, arrow == text.npos ? from : NumberIn(text.substr(arrow + 1), 1, 20000)};
}

/// Returns the frequency of a note such as "A4" (440), "C#5" or "Bb2".
double FrequencyOf(std::string_view note) {
    const size_t semitone = note.empty() || note[0] == ' ' ? note.npos : std::string_view("C D EF G A B").find(note[0]);
    const int shift = note.size() == 3 ? (note[1] == '#') - (note[1] == 'b') : 0;
    if (semitone == note.npos || note.size() != 2u + (shift != 0) || note.back() < '0' || note.back() > '8') {
        throw Error(Format("\"{0}\" is not a note", note));
    }
    return 440 * std::exp2((int(semitone) + shift - 9) / 12.0 + (note.back() - '4'));
}

void SetLayerValue(SoundLayer& layer, std::string_view name, std::string_view value) {
    if (name == "at") layer.at = NumberIn(value, 0, kMaxSoundLength);
    else if (name == "length") layer.length = NumberIn(value, 0.001, kMaxSoundLength);
    else if (name == "attack") layer.attack = NumberIn(value, 0.0005, kMaxSoundLength);
    else if (name == "fade") layer.fade = NumberIn(value, 0, 20);
    else if (name == "gain") layer.gain = NumberIn(value, 0, 100);
    else if (name == "step") layer.step = NumberIn(value, 0.01, kMaxSoundLength);
    else if (name == "repeat") layer.repeat = NumberIn(value, 1, 1000);
    else if (name == "pitch") layer.pitch = ReadSlide(value);
    else if (name == "lowpass") layer.lowpass = ReadSlide(value);
    else if (name == "highpass") layer.highpass = ReadSlide(value);
    else throw Error(Format("a layer has no setting \"{0}\"", name));
}

void SetSoundValue(Score& score, std::string_view name, std::string_view value) {
    if (name == "length") score.length = NumberIn(value, 0.01, kMaxSoundLength);
    else if (name == "peak") score.peak = NumberIn(value, 0.01, 1);
    else if (name == "loop" && value.empty()) score.loop = true;
    else throw Error(Format("a sound has no setting \"{0}\"", name));
}

/// Adds a row of notes with one word per step: a note, a chord such as "C4+E4", "x" for the layer's own pitch, "-" to
/// hold the last note, or "." for a rest.
void AddRow(Score& score, const SoundLayer& layer, std::string_view row) {
    std::vector<std::string_view> steps;
    for (std::string_view word; !(word = TakeSoundWord(row)).empty();) {
        if (word != "|") steps.push_back(word);
    }
    const size_t count = steps.size() * size_t(layer.repeat);
    if (layer.at + count * layer.step > kMaxSoundLength) throw Error("the sound is too long");
    for (size_t i = 0; i < count; ++i) {
        const std::string_view chord = steps[i % steps.size()];
        if (chord == "." || chord == "-") continue;
        size_t stepCount = 1;
        while (i + stepCount < count && steps[(i + stepCount) % steps.size()] == "-") ++stepCount;
        for (const std::string_view note : SplitFields(chord, '+')) {
            SoundLayer played = layer;
            if (note != "x") {
                const double pitch = FrequencyOf(note);
                played.pitch = {pitch, std::min(pitch * layer.pitch.to / layer.pitch.from, 20000.0)};
            }
            score.Add(played, layer.at + i * layer.step, layer.length > 0 ? layer.length : stepCount * layer.step);
        }
    }
}

/// Reads one line, such as "sound loop length=2" for the whole sound, or "sine length=0.5" for a layer. The settings of
/// a layer may be followed by ":" and a row of notes.
void ReadSoundLine(Score& score, std::string_view line) {
    constexpr std::string_view kWaves[] = {"sine", "triangle", "square", "saw", "noise"};
    const std::string_view kind = TakeSoundWord(line);
    if (kind.empty() || kind[0] == '#') return;
    const auto wave = std::ranges::find(kWaves, kind);
    const bool isLayer = wave != std::end(kWaves);
    if (!isLayer && kind != "sound") throw Error(Format("there is no wave \"{0}\"", kind));
    SoundLayer layer{.wave = isLayer ? Wave(wave - kWaves) : Wave::Sine};
    for (std::string_view word; !(word = TakeSoundWord(line)).empty();) {
        if (word == ":" && isLayer) return AddRow(score, layer, line);
        const std::string_view name = word.substr(0, word.find('='));
        const std::string_view value = word.substr(std::min(name.size() + 1, word.size()));
        isLayer ? SetLayerValue(layer, name, value) : SetSoundValue(score, name, value);
    }
    if (!isLayer) return;
    if (layer.length == 0) throw Error("a layer needs a length or a row of notes");
    score.Add(layer, layer.at, layer.length);
}

Score ReadScore(std::string_view text) {
    Score score;
    int number = 0;
    for (const std::string_view line : SplitFields(text, '\n')) {
        ++number;
        try {
            ReadSoundLine(score, line);
        } catch (const Error& error) {
            throw Error(Format("line {0}: {1}", number, error.what()));
        }
    }
    return score;
}

/// Calculates the frequency of a slide for each sample, in cycles per sample.
struct SlideState {
    SlideState(const Slide& slide, size_t samples)
        : value(slide.from / kSynthesisRate), factor(value > 0 ? std::pow(slide.to / slide.from, 1.0 / samples) : 1) {}

    double Next() { return value *= factor; }

    double value, factor;
};

/// Smooths the jump of a wave at phase 0. Otherwise, aliasing would add a harsh whistle.
double SoftJump(double phase, double step) {
    if (phase < step) return -(1 - phase / step) * (1 - phase / step);
    return phase > 1 - step ? (1 - (1 - phase) / step) * (1 - (1 - phase) / step) : 0;
}

/// Returns the value of a wave, from -1 to 1. `phase` is the position within a period, from 0 to 1. It increases by
/// `step` in each sample. `random` is the state of the noise.
double Oscillate(Wave wave, double phase, double step, uint32_t& random) {
    switch (wave) {
        case Wave::Sine: return std::sin(kTwoPi * phase);
        case Wave::Triangle: return 1 - 4 * std::abs(phase - 0.5);
        case Wave::Square:
            return (phase < 0.5 ? 1 : -1) + SoftJump(phase, step) - SoftJump(std::fmod(phase + 0.5, 1), step);
        case Wave::Saw: return 2 * phase - 1 - SoftJump(phase, step);
        case Wave::Noise: break;
    }
    // A linear congruential generator, so that the same text always gives the same noise.
    random = random * 1664525 + 1013904223;
    return int32_t(random) / 2147483648.0;
}

double LowPass(double& state, double value, double cutOff) {
    return state += (value - state) * kTwoPi * cutOff / (1 + kTwoPi * cutOff);
}

/// Adds a note to the samples.
void Play(const SoundNote& note, bool loop, std::vector<float>& samples) {
    const SoundLayer& layer = note.layer;
    const auto first = size_t(note.start * kSynthesisRate), count = size_t(note.length * kSynthesisRate);
    SlideState pitch(layer.pitch, count), lowpass(layer.lowpass, count), highpass(layer.highpass, count);
    double phase = 0, low[2] = {}, rumble = 0;
    uint32_t random = (note.seed + 1) * 2654435761u;
    for (size_t i = 0; i < count && (loop || first + i < samples.size()); ++i) {
        double value = Oscillate(layer.wave, phase, pitch.value, random);
        phase = std::fmod(phase + pitch.Next(), 1);
        if (lowpass.Next() > 0) value = LowPass(low[1], LowPass(low[0], value, lowpass.value), lowpass.value);
        if (highpass.Next() > 0) value -= LowPass(rumble, value, highpass.value);
        // The note gets louder during `attack` seconds, and then fades out until its end.
        const double time = double(i) / kSynthesisRate, left = double(count - 1 - i) / kSynthesisRate;
        const double envelope = std::fmin(time / layer.attack, 1) * std::fmin(left / kEndRamp, 1) *
                                std::pow(left / note.length, layer.fade);
        // In a loop, a note that lasts beyond the end continues at the start.
        samples[(first + i) % samples.size()] += float(value * envelope * layer.gain);
    }
}

}  // namespace

std::vector<float> Synthesise(std::string_view text) {
    const Score score = ReadScore(text);
    if (score.loop && score.length == 0) throw Error("a loop needs a length");
    // Unless the file sets a length, the sound lasts until the end of the last note.
    double length = score.length;
    for (const SoundNote& note : score.notes) {
        if (score.length == 0) length = std::max(length, note.start + note.length);
    }
    std::vector<float> samples(size_t(std::lround(length * kSynthesisRate)));
    for (const SoundNote& note : score.notes) Play(note, score.loop, samples);

    // Fade out at the end, because a set length may cut off a note, which would cause a click.
    const size_t ramp = score.loop ? 0 : std::min(samples.size(), size_t(kEndRamp * kSynthesisRate));
    for (size_t i = 0; i < ramp; ++i) samples[samples.size() - 1 - i] *= float(i) / ramp;

    // Scale the samples, so that the loudest one has the value `peak`.
    float loudest = 0;
    for (const float sample : samples) loudest = std::fmax(loudest, std::abs(sample));
    if (loudest < 1e-6f) throw Error("the sound is silent");
    for (float& sample : samples) sample *= float(score.peak) / loudest;
    return samples;
}

std::string EncodeWav(const std::vector<float>& samples) {
    std::string wav;
    const auto put = [&](uint32_t value, int bytes) {
        for (int i = 0; i < bytes; ++i) wav += char(value >> 8 * i);
    };
    const auto size = uint32_t(2 * samples.size());
    wav += "RIFF";
    put(36 + size, 4);
    wav += "WAVEfmt ";
    put(16, 4);
    put(1, 2);  // Format: uncompressed.
    put(1, 2);  // Number of channels.
    put(kSynthesisRate, 4);
    put(2 * kSynthesisRate, 4);
    put(2, 2);
    put(16, 2);
    wav += "data";
    put(size, 4);
    for (const float sample : samples) put(uint32_t(std::lround(sample * 32767)), 2);
    return wav;
}

}  // namespace Quillory
