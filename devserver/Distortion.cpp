/*
 * Copies a JSON value and damages parts of it by chance. One generator, seeded once for the whole
 * answer, is drawn from as the copy walks through values, members and elements, so the damage
 * follows from the seed and the order of that walk. Objects and lists send their contents through
 * the same function, so a fault can strike at any depth, or replace the answer as a whole.
 */
#include "devserver/Distortion.h"

#include <random>

namespace DevServer {

namespace {

constexpr unsigned PartsForOneFault = 12;

class Distorter {
public:
    explicit Distorter(unsigned seed) : chance(seed) {}

    Json Distort(const Json& value) {
        if (Below(PartsForOneFault) == 0) return Nonsense();
        if (value.is_object()) return Distort(value.get_object());
        if (value.is_array()) return Distort(value.get_array());
        return value;
    }

private:
    unsigned Below(unsigned end) { return static_cast<unsigned>(chance() % end); }
    JsonObject Distort(const JsonObject& object) {
        JsonObject result;
        for (const auto& [key, value] : object) {
            // A draw of 0 out of 24 leaves the member out; it may still turn into nonsense further
            // down.
            if (Below(2 * PartsForOneFault) > 0) result[key] = Distort(value);
        }
        return result;
    }
    JsonList Distort(const JsonList& list) {
        JsonList result;
        for (const Json& value : list) {
            // Out of 24 draws, 0 leaves the element out and 1 puts it in twice. The second is a
            // copy of the distorted element, so both are alike.
            const unsigned fault = Below(2 * PartsForOneFault);
            if (fault > 0) result.push_back(Distort(value));
            if (fault == 1) result.push_back(result.back());
        }
        return result;
    }
    Json Nonsense() {
        const Json choices[] = {nullptr,
                                true,
                                0,
                                -1,
                                -2147483648,
                                2147483647,
                                9e18,
                                0.5,
                                "",
                                "[b]<x> %s %%name%% [color=#\u0001\n\u202E\u05D0\u0628\u4F60\U0001F981",
                                boost::json::string(3000, 'W'),
                                JsonList(),
                                JsonObject(),
                                JsonList{nullptr, 7}};
        return choices[Below(std::size(choices))];
    }

    std::minstd_rand chance;
};

}  // namespace

Json Distort(const Json& answer, unsigned seed) { return Distorter(seed).Distort(answer); }

}  // namespace DevServer
