#pragma once

#include <string>
#include <vector>

namespace Tools {

class Build;

struct Sound {
    std::string Name;
    bool Music = false;  // So long that it is not loaded before it is asked for.
};

// Turns the recipes in content/sounds into "builtin/sounds/NAME.ogg".
//
//     <sounds>
//         <instrument name="kalimba" partials="1:1 6.3:0.2" decay="0.5" release="0.8"/>
//         <sound name="coins_sound" tempo="120">
//             <voice instrument="kalimba" at="0 4" volume="0.8">E5:1 G5 - C5+E5+G5:2 |</voice>
//         </sound>
//     </sounds>
//
// A note is PITCH:BEATS; the beats of the note before hold on. "-" is a rest, "x" a note without pitch (for noise),
// "+" joins a chord, "|" only helps the reader. A voice takes from its instrument what it does not say itself:
//   at         beats at which the voice sets in; several play it several times
//   wave       sine, triangle, square, saw or noise
//   partials   RATIO:LEVEL of each overtone; higher ones fade sooner
//   attack, decay, release   seconds; without decay a note holds its level until it ends
//   slide      semitones that the pitch moves while a note lasts
//   vibrato    SEMITONES RATE
//   filter     low, band or high, then the frequency, and the one it moves to
//   volume     1 is the loudest voice; pan: -1 left … 1 right
// A sound has tempo (beats a minute, default 60: a beat is a second), level (default 1: as loud as all others), echo
// (SECONDS SHARE), room (the share that walls throw back), loop="true" when it goes round without a seam, and
// music="true" when people play it: they stress the beginning of each bar, strum chords, and are never quite exact.
std::vector<Sound> BuildSounds(Build& build);

}  // namespace Tools
