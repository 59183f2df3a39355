#include "Synthesiser.h"

#include <complex>
#include <gtest/gtest.h>

#include "engine/base/Error.h"
#include "engine/files/Files.h"

namespace Quillory {

namespace {

/// Returns the amplitude of a frequency in a part of the sound. `from` and `to` are in seconds.
double Amplitude(const std::vector<float>& samples, double hertz, double from, double to) {
    std::complex<double> sum;
    for (auto i = size_t(from * kSynthesisRate); i < size_t(to * kSynthesisRate); ++i) {
        sum += std::polar(1.0, 2 * M_PI * hertz * i / kSynthesisRate) * double(samples.at(i));
    }
    return 2 * std::abs(sum) / ((to - from) * kSynthesisRate);
}

}  // namespace

TEST(SynthesiserTest, PlaysRowOfNotes) {
    // Four steps of 0.1 s, played twice: A4, which is held for another step, a pause, and two notes together.
    const std::vector<float> row = Synthesise("sound peak=1\r\nsine step=0.1 fade=0 repeat=2 : A4 - | . C#5+Bb3\n");
    ASSERT_EQ(row.size(), 44100u * 8 / 10);
    for (const double start : {0.0, 0.4}) {
        EXPECT_NEAR(Amplitude(row, 440, start + 0.1, start + 0.2), 0.5, 0.03) << "the note should be held";
        EXPECT_NEAR(Amplitude(row, 440, start + 0.2, start + 0.3), 0, 0.001);
        EXPECT_NEAR(Amplitude(row, 554.37, start + 0.3, start + 0.399), 0.5, 0.03);
        EXPECT_NEAR(Amplitude(row, 233.08, start + 0.3, start + 0.399), 0.5, 0.03);
    }
}

TEST(SynthesiserTest, SlidesFiltersAndLoops) {
    const std::vector<float> slide = Synthesise("sine length=1 pitch=200>800 fade=0");
    EXPECT_GT(Amplitude(slide, 400, 0.48, 0.52), 0.8) << "should be an octave higher after half of the time";

    // A square wave also contains a tone with three times its pitch, whose amplitude is a third of that of the basic
    // tone. The filter has two stages. Together, they divide an amplitude by 1 + (pitch / cutoff)^2: by 2 for the basic
    // tone, and by 10 for the higher one.
    const auto ratioOfTones = [](const char* text) {
        const std::vector<float> sound = Synthesise(text);
        return Amplitude(sound, 3 * 500, 0.1, 0.2) / Amplitude(sound, 500, 0.1, 0.2);
    };
    EXPECT_NEAR(ratioOfTones("square length=0.3 pitch=500 fade=0"), 1 / 3.0, 0.01);
    EXPECT_NEAR(ratioOfTones("square length=0.3 pitch=500 fade=0 lowpass=500"), 1 / 3.0 * 2 / 10, 0.01);

    const std::vector<float> loop = Synthesise("sound length=1 loop\nsine at=0.9 length=0.3 fade=0");
    EXPECT_GT(Amplitude(loop, 440, 0, 0.15), 0.85) << "a tone that is too long should continue at the start";
}

TEST(SynthesiserTest, SampleSoundsNeitherClipNorClick) {
    const std::vector<std::string> files = Files::List("content/Audio");
    EXPECT_GE(files.size(), 9u);
    for (const std::string& file : files) {
        if (!file.ends_with(".sound")) continue;
        const std::vector<float> sound = Synthesise(*Files::Read("content/Audio/" + file));
        const auto [low, high] = std::ranges::minmax(sound);
        EXPECT_TRUE(std::max(high, -low) > 0.3f && std::max(high, -low) < 0.96f) << file;
        EXPECT_LT(std::abs(sound.front()) + std::abs(sound.back()), 0.02f) << file;
    }
}

TEST(SynthesiserTest, RejectsInvalidTextWithLineAndReason) {
    const std::pair<const char*, const char*> broken[] = {
        {"", "silent"},
        {"sine length=1 gain=0", "silent"},
        {"# a note\nflute length=1", "line 2: there is no wave"},
        {"sine", "needs a length"},
        {"sine length=nan", "not a number"},
        {"sine length=1 pitch=440>", "not a number"},
        {"sine length=1 colour=red", "no setting \"colour\""},
        {"sine : C4 H4", "\"H4\" is not a note"},
        {"sine : C4+", "not a note"},
        {"sine at=100 length=100", "too long"},
        {"sine step=0.01 length=100 repeat=1000 : x", "too long"},
        {"sound loop\nsine length=1", "a loop needs"},
    };
    for (const auto& [text, reason] : broken) {
        try {
            Synthesise(text);
            ADD_FAILURE() << text;
        } catch (const Error& error) {
            EXPECT_TRUE(std::strstr(error.what(), reason)) << text << ": " << error.what();
        }
    }
}

}  // namespace Quillory
