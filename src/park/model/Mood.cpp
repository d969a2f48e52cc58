/*
 * Gives each mood the name of its smiley, from 04 for Sad down to 01 for VeryHappy; a value
 * outside the enum gets an empty string.
 */
#include "park/model/Mood.h"

namespace Verantis::Pavilo {

std::string GetSmiley(Happiness mood) {
    switch (mood) {
        case Happiness::Sad:
            return "smiley04_farbig";
        case Happiness::Neutral:
            return "smiley03_farbig";
        case Happiness::Happy:
            return "smiley02_farbig";
        case Happiness::VeryHappy:
            return "smiley01_farbig";
    }
    return "";
}

}  // namespace Verantis::Pavilo
