/*
 * Computes sounds sample by sample and encodes them as Ogg Vorbis. Recording::Add mixes one note
 * into both channels: Oscillators give the wave, Filter colours it and Envelope shapes its
 * loudness. AddEcho, AddRoom, FoldTail and Normalize work on whatever the channels hold, so the
 * notes have to be in before them, and Normalize belongs after the others because they can change
 * the loudness. Both channels keep the same length throughout. Ogg passes them in blocks to
 * VorbisFile, which gathers the pages of the file in memory.
 */
#include "tools/Synthesizer.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <numbers>
#include <random>
#include <span>
#include <stdexcept>
#include <utility>

namespace Tools {

namespace {

constexpr double Pi = std::numbers::pi;

double Sine(double phase) { return std::sin(2 * Pi * phase); }
double Saw(double phase) { return 2 * phase - 1; }
double Square(double phase) { return phase < 0.5 ? 1 : -1; }
double Triangle(double phase) { return 1 - 4 * std::abs(phase - 0.5); }
// Noise has no function; Oscillators::Next tests for that. An unknown name makes Waves.at throw
// std::out_of_range.
const std::map<std::string, double (*)(double)> Waves{
    {"sine", Sine}, {"saw", Saw}, {"square", Square}, {"triangle", Triangle}, {"noise", nullptr}};

double Semitones(double interval) { return std::exp2(interval / 12); }

// A state variable filter with a little resonance.
class Filter {
public:
    explicit Filter(const std::string& kind) : output(kind == "low" ? &low : kind == "band" ? &band : &high) {}
    // The pointer output aims at a member of the same object, so a copy would read the state of
    // the original.
    Filter(const Filter&) = delete;

    double Pass(double sample, double frequency) {
        // The limit at SoundRate / 6.5, about 6785 Hz, keeps step below 1 (2 * sin(Pi / 6.5) is
        // 0.93); with larger steps the feedback could grow without end.
        const double step = 2 * std::sin(Pi * std::clamp(frequency, 20.0, SoundRate / 6.5) / SoundRate);
        low += step * band;
        high = sample - low - band;
        band += step * high;
        return *output;
    }

private:
    double low = 0, band = 0, high = 0;
    const double* output;
};

// Rises during the attack, stays at 1, and falls to 0 after the note's length: with a release of
// 0.05 it is at 0.5 when 0.025 seconds have passed since the end. The 1e-4 keeps zero times from
// dividing by zero.
double Envelope(const Timbre& timbre, double time, double length) {
    const double attack = std::min(1.0, time / std::max(timbre.Attack, 1e-4));
    const double release = time < length ? 1 : 1 - (time - length) / std::max(timbre.Release, 1e-4);
    return attack * std::max(release, 0.0);
}

// One oscillator for each partial, all following the pitch of the note.
class Oscillators {
public:
    explicit Oscillators(const Timbre& timbre)
        : timbre(timbre), wave(Waves.at(timbre.Wave)), phases(timbre.Partials.size()) {}

    double Next(double frequency, double time) {
        if (!wave) return std::uniform_real_distribution(-1.0, 1.0)(random) * Fade(1, time);
        double sample = 0;
        for (size_t index = 0; index < phases.size(); ++index) {
            const Partial partial = timbre.Partials[index];
            const double cycle = frequency * partial.Ratio / SoundRate;
            if (cycle > 0.45) continue;  // Too high for the sample rate.
            sample += partial.Level * wave(phases[index]) * Fade(partial.Ratio, time);
            phases[index] += cycle;
            phases[index] -= std::floor(phases[index]);
        }
        return sample;
    }

private:
    double Fade(double ratio, double time) const {
        // Falls to about 37% after Decay seconds at ratio 1; a partial of ratio 4 gets there in
        // half the time.
        return timbre.Decay > 0 ? std::exp(-time * std::sqrt(ratio) / timbre.Decay) : 1;
    }

    const Timbre& timbre;
    double (*wave)(double);
    std::vector<double> phases;
    std::minstd_rand random;  // Always the same noise, so that the same recipe gives the same file.
};

void Echo(std::vector<float>& samples, size_t delay, double share) {
    for (size_t index = delay; index < samples.size(); ++index) {
        // Reads samples that already contain echoes, so one pass gives them all: with a share of
        // 0.5 a sound returns at 0.5, 0.25, 0.125.
        samples[index] += static_cast<float>(samples[index - delay] * share);
    }
}

// Four walls, each at its own distance, and two corners that scatter what they throw back.
std::vector<float> Reverberate(const std::vector<float>& samples, size_t shift) {
    constexpr std::array<size_t, 4> Walls{1422, 1491, 1557, 1617};
    constexpr std::array<size_t, 2> Corners{225, 556};
    constexpr float Kept = 0.78F, Dulled = 0.3F, Scattered = 0.5F;
    std::vector<float> sum(samples.size());
    for (const size_t wall : Walls) {
        std::vector<float> ring(wall + shift);
        float dull = 0;
        for (size_t index = 0; index < samples.size(); ++index) {
            float& back = ring[index % ring.size()];
            sum[index] += back;
            // Mixes in 0.3 of the last value, which takes away a little more of the high tones
            // with each round; Kept, below 1, lets the rest die out.
            dull = std::lerp(back, dull, Dulled);
            back = samples[index] + dull * Kept;
        }
    }
    for (const size_t corner : Corners) {
        std::vector<float> ring(corner + shift);
        for (size_t index = 0; index < sum.size(); ++index) {
            float& back = ring[index % ring.size()];
            // The slot gets the input plus half its old content; the output is that old content
            // minus the input. This blurs single echoes into a dense tail.
            const float old = std::exchange(back, sum[index] + back * Scattered);
            sum[index] = old - sum[index];
        }
    }
    return sum;
}

void Fold(std::vector<float>& samples, size_t length) {
    // The remainder wraps a tail that is longer than the loop several times: with a length of 100,
    // sample 250 lands on 50.
    for (size_t index = length; index < samples.size(); ++index) samples[index % length] += samples[index];
    samples.resize(length);
}

// An Ogg Vorbis file in the making.
class VorbisFile {
public:
    explicit VorbisFile(int channels) : channels(channels) {
        constexpr float Quality = 0.5F;
        vorbis_info_init(&info);
        if (vorbis_encode_init_vbr(&info, channels, SoundRate, Quality) != 0) {
            throw std::runtime_error("the encoder for sounds doesn't work");
        }
        vorbis_comment_init(&comment);
        vorbis_analysis_init(&state, &info);
        vorbis_block_init(&state, &block);
        ogg_stream_init(&stream, 1);
        ogg_packet headers[3];
        vorbis_analysis_headerout(&state, &comment, &headers[0], &headers[1], &headers[2]);
        for (ogg_packet& header : headers) ogg_stream_packetin(&stream, &header);
        WritePages(ogg_stream_flush);  // The sound begins on a page of its own.
    }
    VorbisFile(const VorbisFile&) = delete;
    // Cleared in reverse order, since block uses state and state uses info.
    ~VorbisFile() {
        ogg_stream_clear(&stream);
        vorbis_block_clear(&block);
        vorbis_dsp_clear(&state);
        vorbis_comment_clear(&comment);
        vorbis_info_clear(&info);
    }

    // The spans must not be empty: a count of 0 tells the encoder that the sound is over. With one
    // channel, right is ignored.
    void Add(std::span<const float> left, std::span<const float> right) {
        const int count = static_cast<int>(left.size());
        float** buffer = vorbis_analysis_buffer(&state, count);
        std::ranges::copy(left, buffer[0]);
        if (channels == 2) std::ranges::copy(right, buffer[1]);
        Encode(count);
    }
    // Ends the stream, which also brings out the last page, and gives the bytes away; nothing can
    // be added afterwards.
    std::string Finish() {
        Encode(0);
        return std::move(bytes);
    }

private:
    void Encode(int count) {
        vorbis_analysis_wrote(&state, count);
        ogg_packet packet;
        while (vorbis_analysis_blockout(&state, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            while (vorbis_bitrate_flushpacket(&state, &packet) == 1) ogg_stream_packetin(&stream, &packet);
        }
        WritePages(ogg_stream_pageout);
    }
    // ogg_stream_flush also hands out a page that is not full yet, while ogg_stream_pageout waits
    // until enough has gathered.
    void WritePages(int (*next)(ogg_stream_state*, ogg_page*)) {
        for (ogg_page page; next(&stream, &page) != 0;) {
            bytes.append(reinterpret_cast<const char*>(page.header), static_cast<size_t>(page.header_len));
            bytes.append(reinterpret_cast<const char*>(page.body), static_cast<size_t>(page.body_len));
        }
    }

    const int channels;
    vorbis_info info{};
    vorbis_comment comment{};
    vorbis_dsp_state state{};
    vorbis_block block{};
    ogg_stream_state stream{};
    std::string bytes;
};

}  // namespace

void Recording::Add(const Note& note, const Timbre& timbre) {
    const auto start = static_cast<size_t>(note.Start * SoundRate);
    const auto count = static_cast<size_t>((note.Length + timbre.Release) * SoundRate);
    if (Left.size() < start + count) Left.resize(start + count), Right.resize(start + count);

    Oscillators oscillators(timbre);
    Filter filter(timbre.Filter);
    // The squares of both add up to 1, so a voice keeps its power wherever it stands: in the
    // middle both are 0.71.
    const double right = std::sqrt((1 + timbre.Pan) / 2), left = std::sqrt((1 - timbre.Pan) / 2);
    for (size_t index = 0; index < count; ++index) {
        const double time = static_cast<double>(index) / SoundRate;
        const double share = std::min(1.0, time / note.Length);
        const double bend = timbre.Slide * share + timbre.Vibrato * std::sin(2 * Pi * timbre.VibratoRate * time);
        double sample = oscillators.Next(note.Frequency * Semitones(bend), time);
        if (!timbre.Filter.empty()) {
            // Moves by equal ratios, as pitch is heard: from 200 to 800 Hz it is at 400 halfway.
            // After the note's length it rests at FilterTo.
            sample = filter.Pass(sample, timbre.FilterFrom * std::pow(timbre.FilterTo / timbre.FilterFrom, share));
        }
        sample *= timbre.Volume * note.Force * Envelope(timbre, time, note.Length);
        Left[start + index] += static_cast<float>(sample * left);
        Right[start + index] += static_cast<float>(sample * right);
    }
}

void Recording::AddEcho(double seconds, double share) {
    const auto delay = static_cast<size_t>(seconds * SoundRate);
    // With a share of 0.5 this is 6.6 cut to 6, plus 1: the seventh echo is below 1%. The share
    // must lie between 0 and 1 and be neither of them.
    const int repeats = static_cast<int>(std::log(0.01) / std::log(share)) + 1;  // Until it can't be heard.
    for (std::vector<float>* channel : {&Left, &Right}) {
        channel->resize(channel->size() + delay * repeats);
        Echo(*channel, delay, share);
    }
}

void Recording::AddRoom(double share) {
    constexpr double Seconds = 1.2, LowestNote = 250;
    constexpr size_t BetweenEars = 23;
    Left.resize(Left.size() + static_cast<size_t>(Seconds * SoundRate));
    Right.resize(Left.size());
    std::vector<float> both(Left.size());
    Filter filter("high");
    for (size_t index = 0; index < both.size(); ++index) {
        both[index] = static_cast<float>(filter.Pass(Left[index] + Right[index], LowestNote) * share);
    }
    // Longer rings for the right ear make the two sides differ, which gives the room its width.
    const std::vector<float> left = Reverberate(both, 0), right = Reverberate(both, BetweenEars);
    std::ranges::transform(Left, left, Left.begin(), std::plus());
    std::ranges::transform(Right, right, Right.begin(), std::plus());
}

void Recording::FoldTail(double seconds) {
    for (std::vector<float>* channel : {&Left, &Right}) Fold(*channel, static_cast<size_t>(seconds * SoundRate));
}

// As a phone plays it, which has no low notes. The loudest moment counts: a tenth of a second.
double Recording::Loudness() const {
    constexpr double LowestOfPhones = 450;
    Filter left("high"), right("high");
    double energy = 0, loudest = 0;
    for (size_t index = 0; index < Left.size(); ++index) {
        const double one = left.Pass(Left[index], LowestOfPhones), other = right.Pass(Right[index], LowestOfPhones);
        // A running mean that follows within about a tenth of a second, so a short click counts
        // less than a lasting tone.
        energy += (one * one + other * other - energy) * 10 / SoundRate;
        loudest = std::max(loudest, energy);
    }
    return std::sqrt(loudest);
}

void Recording::Normalize(double level) {
    constexpr double Usual = 0.145, HighestPeak = 0.7;
    float peak = 0;
    for (const float sample : Left) peak = std::max(peak, std::abs(sample));
    for (const float sample : Right) peak = std::max(peak, std::abs(sample));
    // Near silence would need a huge factor. Thrown before any sample has changed.
    if (!(peak > 1e-4F) || !std::isfinite(peak)) throw std::invalid_argument("there is nothing to hear");
    // The peak has the last word: at level 1, a loudness of 0.29 asks for 0.5, but a peak of 2
    // allows only 0.35.
    const auto factor = static_cast<float>(std::min(level * Usual / Loudness(), HighestPeak / peak));
    for (float& sample : Left) sample *= factor;
    for (float& sample : Right) sample *= factor;
}

std::string Recording::Ogg() const {
    const bool isStereo = Left != Right;
    VorbisFile file(isStereo ? 2 : 1);
    constexpr size_t Step = 4096;
    for (size_t start = 0; start < Left.size(); start += Step) {
        const size_t count = std::min(Step, Left.size() - start);
        file.Add({Left.data() + start, count}, {(isStereo ? Right : Left).data() + start, count});
    }
    return file.Finish();
}

}  // namespace Tools
