#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace DevServer {

class World;

// Some days of the year, as data/shop-days.json names them: of the diamonds that players spend then a part comes back
// later, and the more they spend the larger the part. Clients know the days one day ahead.
struct ShopDays {
    struct Tier {
        int64_t Amount = 0;   // From so many diamonds on
        int64_t Percent = 0;  // this part comes back.
    };
    std::string Theme;  // Of pictures and texts.
    int64_t Start = 0, End = 0, PayStart = 0, PayEnd = 0;
    std::vector<Tier> Payback;

    int64_t CashBack(int64_t spent) const;
    // Those that are announced, run, or are paid out at this time.
    static std::optional<ShopDays> At(World& world, int64_t time);
};

}  // namespace DevServer
