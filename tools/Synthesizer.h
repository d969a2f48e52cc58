#pragma once

#include <string>
#include <vector>

namespace Tools {

constexpr int SoundRate = 44100;

struct Partial {
    double Ratio = 1, Level = 1;
};

// How the notes of a voice sound. Times are seconds, intervals semitones.
struct Timbre {
    std::string Wave = "sine";
    std::vector<Partial> Partials{{}};
    double Attack = 0.005, Decay = 0, Release = 0.05;
    double Slide = 0, Vibrato = 0, VibratoRate = 5;
    std::string Filter;  // "low", "band", "high" or none.
    double FilterFrom = 0, FilterTo = 0;
    double Volume = 1, Pan = 0;
};

struct Note {
    double Start = 0, Length = 0, Frequency = 0, Force = 1;
};

// Samples of a left and a right channel.
struct Recording {
    std::vector<float> Left, Right;

    void Add(const Note& note, const Timbre& timbre);
    void AddEcho(double seconds, double share);
    void AddRoom(double share);     // Its walls throw back so much, without the low notes.
    void FoldTail(double seconds);  // What rings on after that time sounds at the beginning: the loop has no seam.
    double Loudness() const;
    void Normalize(double level);  // 1 is as loud as others. Throws std::invalid_argument when there is no sound.
    std::string Ogg() const;       // A file of Ogg Vorbis; one channel when both are equal.
};

}  // namespace Tools
