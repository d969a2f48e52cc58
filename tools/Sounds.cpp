/*
 * Makes sounds from XML files in which each sound has voices that list their notes as words.
 * BuildSounds hands the files to parallel runs of BuildFile, which compares a stored key and has
 * WriteSound make what is out of date or missing. There each Voice adds its notes to one
 * Recording, and echo, room, loop and level are applied after all voices have played. The random
 * numbers of a voice start from a fixed seed, so the same file gives the same notes again.
 */
#include "tools/Sounds.h"

#include <array>
#include <cmath>
#include <random>
#include <sstream>
#include <utility>

#include "engine/base/Contains.h"
#include "engine/data/Files.h"
#include "tools/Build.h"
#include "tools/Files.h"
#include "tools/Synthesizer.h"

namespace Tools {

namespace fs = std::filesystem;

namespace {

// Reads one voice: its notes, and how they sound.
class Voice {
public:
    Voice(const Engine::Xml& node, double beat, bool byHand) : node(node), beat(beat), byHand(byHand) {
        const std::string name = node.Attribute("instrument");
        if (name.empty()) return;
        instrument = node.FindInDocument("instrument", "name", name);
        if (!instrument) node.Fail("there is no instrument \"" + name + "\"");
    }

    // Adds its notes and gives the time at which the last one ends.
    double Play(Recording& recording) const {
        const Timbre timbre = ReadTimbre();
        double end = 0;
        std::istringstream starts(Value("at", "0"));
        // Starts are counted in beats: at a tempo of 120 a beat takes 0.5 seconds, so "0 8" plays
        // the voice at 0 and at 4 seconds.
        for (double start = 0; starts >> start;) end = std::max(end, PlayFrom(start * beat, timbre, recording));
        return end;
    }

private:
    const Engine::Xml& Owner(const char* attribute) const {
        // The voice's own attribute wins over that of its instrument. When neither has it, the
        // caller's fallback is used.
        return node.Has(attribute) || !instrument ? node : instrument;
    }
    std::string Value(const char* name, const char* otherwise) const { return Owner(name).Attribute(name, otherwise); }
    double Number(const char* name, double otherwise) const { return Owner(name).Number(name, otherwise); }

    Timbre ReadTimbre() const {
        Timbre timbre;
        timbre.Wave = Value("wave", "sine");
        constexpr std::array Waves{"sine", "triangle", "square", "saw", "noise"};
        if (!Engine::Contains(Waves, timbre.Wave)) {
            node.Fail("there is no wave \"" + timbre.Wave + "\"");
        }
        std::istringstream partials(Value("partials", "1:1"));
        timbre.Partials.clear();
        char colon = 0;
        // Reads pairs such as "1:1 2:0.5", a ratio and its level, up to the first that doesn't
        // fit.
        for (Partial partial; partials >> partial.Ratio >> colon >> partial.Level;) timbre.Partials.push_back(partial);
        timbre.Attack = Number("attack", timbre.Attack);
        timbre.Decay = Number("decay", timbre.Decay);
        timbre.Release = Number("release", timbre.Release);
        timbre.Slide = Number("slide", 0);
        std::istringstream(Value("vibrato", "0 5")) >> timbre.Vibrato >> timbre.VibratoRate;
        std::istringstream filter(Value("filter", ""));
        filter >> timbre.Filter >> timbre.FilterFrom;
        if (!(filter >> timbre.FilterTo)) timbre.FilterTo = timbre.FilterFrom;
        timbre.Volume = Number("volume", 1);
        timbre.Pan = Number("pan", 0);
        return timbre;
    }

    double PlayFrom(double time, const Timbre& timbre, Recording& recording) const {
        std::istringstream words(node.Text());
        const double begin = time;
        double length = beat;
        bool beginsBar = true;
        for (std::string word; words >> word;) {
            if (word == "|") {
                beginsBar = true;
                continue;
            }
            const size_t colon = word.find(':');
            // A length holds until another is given: in "C4:2 D4" both notes take two beats.
            if (colon != std::string::npos) length = std::strtod(&word[colon + 1], nullptr) * beat;
            // Catches negative lengths and 0, which is also what strtod makes of text that is no
            // number.
            if (!(length > 0)) node.Fail("\"" + word + "\" has no length");
            std::istringstream chord(word.substr(0, colon));
            Touch touch = byHand ? TouchOf((time - begin) / beat, std::exchange(beginsBar, false)) : Touch{};
            // The notes of a chord follow each other by Strum: with a Delay of 0.005, those of
            // "C4+E4+G4" start 0.005, 0.017 and 0.029 seconds late. A "-" adds no note, but its
            // time passes all the same.
            for (std::string pitch; std::getline(chord, pitch, '+'); touch.Delay += touch.Strum) {
                if (pitch == "-") continue;
                recording.Add({time + touch.Delay, length, Frequency(pitch), touch.Force}, timbre);
            }
            // Leaves out the delays, so that they don't add up and the voices stay together.
            time += length;
        }
        return time;
    }

    // How somebody plays a note. Times are seconds.
    struct Touch {
        double Force = 1, Delay = 0, Strum = 0;
    };
    Touch TouchOf(double beats, bool beginsBar) const {
        // Sums of lengths such as thirds can miss a whole beat by a little, which the tolerance
        // takes up.
        const bool isOnBeat = std::abs(beats - std::round(beats)) < 0.01;
        const double stress = beginsBar ? 1 : isOnBeat ? 0.86 : 0.74;
        const auto chance = [this] { return std::uniform_real_distribution(0.0, 1.0)(random); };
        // The first note of a bar gets a force from 0.92 to 1, one between two beats from about
        // 0.68 to 0.74.
        return {.Force = stress * (0.92 + 0.08 * chance()), .Delay = 0.01 * chance(), .Strum = 0.012};
    }

    // "A4" is 440, "C#5" and "Bb3" are black keys.
    double Frequency(const std::string& pitch) const {
        if (pitch == "x") return 0;
        constexpr std::array Steps{9, 11, 0, 2, 4, 5, 7};  // From A to G, counted from C.
        const bool sharp = pitch.size() == 3 && pitch[1] == '#', flat = pitch.size() == 3 && pitch[1] == 'b';
        const char letter = pitch.front(), octave = pitch.back();
        const bool complete = pitch.size() == 2 || sharp || flat;
        if (!complete || letter < 'A' || letter > 'G' || octave < '0' || octave > '9') {
            node.Fail("\"" + pitch + "\" is no note");
        }
        // Counts keys from A4, black ones included. "C#5" gives 0 + 1 + 12 - 9 = 4, about 554;
        // "Bb3" gives 11 - 1 - 12 - 9 = -11, about 233.
        const int key = Steps[letter - 'A'] + sharp - flat + 12 * (octave - '4') - 9;
        return 440 * std::exp2(key / 12.0);
    }

    Engine::Xml node, instrument;
    double beat;
    bool byHand;
    mutable std::minstd_rand random;  // Always the same, as the noise is.
};

void WriteSound(const Engine::Xml& node, const fs::path& path) {
    const double beat = 60 / node.Number("tempo", 60);
    Recording recording;
    double end = 0;
    for (const Engine::Xml& voice : node.Children("voice"))
        end = std::max(end, Voice(voice, beat, node.Flag("music")).Play(recording));
    double echoTime = 0, echoShare = 0;
    if (std::istringstream(node.Attribute("echo")) >> echoTime >> echoShare) {
        recording.AddEcho(echoTime, echoShare);
    }
    if (node.Has("room")) recording.AddRoom(node.Number("room", 0));
    if (node.Flag("loop")) recording.FoldTail(end);
    try {
        // Comes last, because the steps before it can change how loud the recording is.
        recording.Normalize(node.Number("level", 1));
    } catch (const std::invalid_argument& error) {
        node.Fail(error.what());
    }
    WriteOutput(path, recording.Ogg());
}

// The sounds of one file are made again when it changed or one of them is missing.
std::vector<Sound> BuildFile(const fs::path& source, Build& build) {
    const fs::path keyFile = build.Output("cache/" + source.stem().string() + ".sounds");
    const std::string key = build.Version + Fingerprint(ReadSource(source));
    const bool changed = Engine::ReadFile(keyFile) != key;
    std::vector<Sound> sounds;
    for (const Engine::Xml& node : ReadXml(source).Children("sound")) {
        sounds.push_back({node.Attribute("name"), node.Flag("music")});
        const fs::path path = build.Output("builtin/sounds/" + sounds.back().Name + ".ogg");
        if (!changed && fs::exists(path)) continue;
        // All sounds of a file share the key, so the name of the output tells them apart.
        build.MakeOnce(key + path.filename().string(), path, [&] { WriteSound(node, path); });
    }
    // Written last: if a sound of a changed file throws, the old key stays and the next build
    // makes the sounds of that file again.
    WriteOutput(keyFile, key);
    return sounds;
}

}  // namespace

std::vector<Sound> BuildSounds(Build& build) {
    const std::vector<fs::path> sources = FilesBelow(build.Source / "sounds", ".xml");
    std::vector<std::vector<Sound>> sounds(sources.size());
    // Each run fills a slot of its own, so the sounds keep the order of their sources, whichever
    // is done first.
    build.Fail(RunInParallel(sources.size(), [&](size_t index) { sounds[index] = BuildFile(sources[index], build); }));
    std::vector<Sound> all;
    for (const std::vector<Sound>& some : sounds) all.insert(all.end(), some.begin(), some.end());
    return all;
}

}  // namespace Tools
