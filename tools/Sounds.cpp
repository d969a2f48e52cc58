#include "tools/Sounds.h"

#include <array>
#include <cmath>
#include <pugixml.hpp>
#include <sstream>

#include "tools/Build.h"
#include "tools/Files.h"
#include "tools/Synthesizer.h"
#include "tools/Xml.h"

namespace Tools {

namespace fs = std::filesystem;

namespace {

// Reads one voice: its notes, and how they sound.
class Voice {
public:
    Voice(const XmlFile& file, const pugi::xml_node& node, double beat) : file(file), node(node), beat(beat) {
        const char* name = node.attribute("instrument").value();
        if (!*name) return;
        instrument = file.Root().find_child_by_attribute("instrument", "name", name);
        if (!instrument) throw file.Error(node, "there is no instrument \"" + std::string(name) + "\"");
    }

    // Adds its notes and gives the time at which the last one ends.
    double Play(Recording& recording) const {
        const Timbre timbre = ReadTimbre();
        double end = 0;
        std::istringstream starts(Value("at", "0"));
        for (double start = 0; starts >> start;) end = std::max(end, PlayFrom(start * beat, timbre, recording));
        return end;
    }

private:
    std::string Value(const char* name, const char* fallback) const {
        return node.attribute(name).as_string(instrument.attribute(name).as_string(fallback));
    }
    double Number(const char* name, double fallback) const {
        return node.attribute(name).as_double(instrument.attribute(name).as_double(fallback));
    }

    Timbre ReadTimbre() const {
        Timbre timbre;
        timbre.Wave = Value("wave", "sine");
        constexpr std::array waves{"sine", "triangle", "square", "saw", "noise"};
        if (std::find(waves.begin(), waves.end(), timbre.Wave) == waves.end()) {
            throw file.Error(node, "there is no wave \"" + timbre.Wave + "\"");
        }
        std::istringstream partials(Value("partials", "1:1"));
        timbre.Partials.clear();
        char colon = 0;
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
        std::istringstream words(node.child_value());
        double length = beat;
        for (std::string word; words >> word;) {
            if (word == "|") continue;
            const size_t colon = word.find(':');
            if (colon != std::string::npos) length = std::strtod(&word[colon + 1], nullptr) * beat;
            if (!(length > 0)) throw file.Error(node, "\"" + word + "\" has no length");
            std::istringstream chord(word.substr(0, colon));
            for (std::string pitch; std::getline(chord, pitch, '+');) {
                if (pitch != "-") recording.Add({time, length, Frequency(pitch)}, timbre);
            }
            time += length;
        }
        return time;
    }

    // "A4" is 440, "C#5" and "Bb3" are black keys.
    double Frequency(const std::string& pitch) const {
        if (pitch == "x") return 0;
        constexpr std::array steps{9, 11, 0, 2, 4, 5, 7};  // From A to G, counted from C.
        const bool sharp = pitch.size() == 3 && pitch[1] == '#', flat = pitch.size() == 3 && pitch[1] == 'b';
        const char letter = pitch.front(), octave = pitch.back();
        const bool complete = pitch.size() == 2 || sharp || flat;
        if (!complete || letter < 'A' || letter > 'G' || octave < '0' || octave > '9') {
            throw file.Error(node, "\"" + pitch + "\" is no note");
        }
        const int key = steps[letter - 'A'] + sharp - flat + 12 * (octave - '4') - 9;
        return 440 * std::exp2(key / 12.0);
    }

    const XmlFile& file;
    pugi::xml_node node, instrument;
    double beat;
};

void WriteSound(const XmlFile& file, const pugi::xml_node& node, const fs::path& path) {
    const double beat = 60 / node.attribute("tempo").as_double(60);
    Recording recording;
    double end = 0;
    for (const pugi::xml_node& voice : node.children("voice")) {
        end = std::max(end, Voice(file, voice, beat).Play(recording));
    }
    double echoTime = 0, echoShare = 0;
    if (std::istringstream(node.attribute("echo").value()) >> echoTime >> echoShare) {
        recording.AddEcho(echoTime, echoShare);
    }
    if (node.attribute("music").as_bool()) recording.FoldTail(end);
    try {
        recording.Normalize(node.attribute("level").as_double(0.7));
    } catch (const std::invalid_argument& error) {
        throw file.Error(node, error.what());
    }
    WriteFile(path, recording.Wave());
}

// The sounds of one file are made again when it changed or one of them is missing.
void WriteSounds(const fs::path& source, const XmlFile& file, Build& build) {
    const fs::path keyFile = build.Output("cache/" + source.stem().string() + ".sounds");
    const std::string key = build.Version + Hash(ReadFile(source));
    bool complete = fs::exists(keyFile) && ReadFile(keyFile) == key;
    std::vector<std::pair<pugi::xml_node, fs::path>> sounds;
    for (const pugi::xml_node& node : file.Root().children("sound")) {
        sounds.emplace_back(node,
                            build.Output("builtin/sounds/" + std::string(node.attribute("name").value()) + ".wav"));
        complete = complete && fs::exists(sounds.back().second);
    }
    if (complete) return;
    for (const auto& [node, path] : sounds) WriteSound(file, node, path);
    WriteFile(keyFile, key);
}

}  // namespace

std::vector<Sound> BuildSounds(Build& build) {
    const std::vector<fs::path> sources = FilesBelow(build.Source / "sounds", ".xml");
    std::vector<std::vector<Sound>> sounds(sources.size());
    build.Fail(RunInParallel(sources.size(), [&](size_t index) {
        const XmlFile file(sources[index]);
        for (const pugi::xml_node& node : file.Root().children("sound")) {
            sounds[index].push_back({node.attribute("name").value(), node.attribute("music").as_bool()});
        }
        WriteSounds(sources[index], file, build);
    }));
    std::vector<Sound> all;
    for (std::vector<Sound>& some : sounds) all.insert(all.end(), some.begin(), some.end());
    return all;
}

}  // namespace Tools
