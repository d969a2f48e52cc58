/*
 * Builds a whole park and writes three pictures of it to files, to be judged by eye; nothing is
 * asserted. Grounds come first, then paths, enclosures with their animals, plants, buildings and
 * visitors, and the scatter is planted once all of that stands. After a long step the camera looks
 * at three places with growing sizes.
 */
#include <gtest/gtest.h>

#include "tests/park/view/ParkScene.h"

namespace Verantis::Pavilo {
namespace {

TEST(ParkViewTest, Look) {
    ParkScene scene;
    const Rectangle2D park{50, 50, 50, 50};
    // Together these fill x 30 to 119 and y 30 to 99 without a gap: forest on three sides, a strip
    // of base at y 95 and the street from 96 to 99.
    scene.AddGround("grounds.base", {50, 50, 50, 46});
    scene.AddGround("enc_ground_forest", {30, 30, 20, 65});
    scene.AddGround("enc_ground_forest", {100, 30, 20, 65});
    scene.AddGround("enc_ground_forest", {50, 30, 50, 20});
    scene.AddGround("grounds.ground_path_street", {30, 96, 90, 4});
    scene.AddGround("grounds.base", {30, 95, 90, 1});
    // Lays tiles of 2 by 2 cells, so width and height should be even: an odd size would reach one
    // cell too far. Areas may overlap; the tile at 74,76 is laid by three of the calls below.
    const auto path = [&](Rectangle2D area) {
        for (int x = area.X; x < area.X2(); x += 2) {
            for (int y = area.Y; y < area.Y2(); y += 2) {
                scene.AddGround("grounds.ground_path_paving1", {x, y, 2, 2}, "transitions.transition_kerb1");
            }
        }
    };
    path({74, 60, 2, 34});
    path({58, 76, 34, 2});
    path({62, 66, 14, 2});
    path({72, 74, 6, 6});
    scene.AddObject("fountain", 74, 76);
    const auto enclosure = [&](const std::string& kind, Rectangle2D area, std::vector<std::string> animals) {
        const auto entity = scene.MakeObject("enc_" + kind + "_small", area.X, area.Y);
        // The area is set before the entity joins the park, so the view meets it with its final
        // size.
        entity->Spatial->Init(area.X, area.Y, {0, 0, area.Width, area.Height});
        scene.park.AddEntity(entity);
        int index = 0;
        for (const std::string& animal : animals) {
            // Spreads the animals and keeps one cell free along the edges. In the 10 by 7
            // enclosure at 62,68 the four land on 63,69, 65,72, 67,70 and 69,73. Both sides must
            // be longer than 2, or the remainder would divide by zero.
            scene.AddObject(animal, area.X + 1 + (index * 2) % (area.Width - 2),
                            area.Y + 1 + (index * 3) % (area.Height - 2), index % 2, "male");
            ++index;
        }
    };
    enclosure("savanna", {62, 68, 10, 7}, {"lion", "lion", "zebra", "giraffe"});
    enclosure("savanna", {78, 66, 10, 9}, {"elephant", "elephant", "zebra", "giraffe"});
    enclosure("ice", {80, 80, 8, 6}, {"penguin", "penguin", "penguin", "penguin"});
    enclosure("jungle", {62, 80, 9, 7}, {"monkey", "panda", "monkey", "tortoise"});
    for (const auto& [name, x, y] : std::vector<std::tuple<std::string, int, int>>{
             {"tree_oak", 72, 69},      {"tree_palm", 63, 86},    {"tree_acacia", 64, 69},    {"tree_acacia", 80, 73},
             {"bush_round", 73, 72},    {"tree_cherry", 77, 81},  {"tree_cherry", 72, 81},    {"flowers_red", 71, 78},
             {"flowers_mixed", 78, 78}, {"flowers_blue", 71, 75}, {"flowers_yellow", 78, 73}, {"lamp", 73, 82},
             {"lamp", 76, 82},          {"lamp", 73, 86},         {"lamp", 76, 86},           {"rock_ice", 82, 81},
             {"tree_jungle", 69, 81},   {"bamboo", 63, 81},       {"tree_birch", 60, 72},     {"tree_pine", 59, 70},
             {"tree_poplar", 89, 70},   {"tree_poplar", 89, 72},  {"tree_poplar", 89, 74},    {"wastebin", 77, 84}}) {
        scene.AddObject(name, x, y);
    }
    scene.AddObject("icecream_stand", 77, 86);
    scene.AddObject("food_stall", 70, 88);
    scene.AddObject("toilet", 64, 78, true);
    scene.AddObject("souvenir_shop", 78, 89);
    scene.AddObject("museum", 62, 58);
    scene.AddObject("breeding_station", 80, 58);
    scene.AddObject("bench", 70, 79);
    scene.AddObject("bench", 78, 79);
    int index = 0;
    for (const char* person : {"man", "woman", "boy", "girl", "grandpa", "grandma"}) {
        // Each person appears twice: on the path along y, at x 74 or 75 and y 80 to 90, and on the
        // path along x, at x 60 to 85 and y 76 or 77.
        scene.AddObject("visitor." + std::string(person), 74 + index % 2, 80 + 2 * index);
        scene.AddObject("visitor." + std::string(person), 60 + 5 * index, 76 + index % 2, index % 2);
        ++index;
    }
    scene.scatter->Plant(park);
    // Gives the pictures of the objects time to arrive before the first file is written.
    scene.Step(300);
    const auto look = [&](float x, float y, float size, const char* file) {
        scene.LookAt(x, y, size);
        scene.Step(2);
        scene.Picture(file);
    };
    look(75, 78, 6, "/tmp/pv-1.png");
    look(72, 74, 10, "/tmp/pv-2.png");
    look(75, 75, 20, "/tmp/pv-3.png");
}

}  // namespace
}  // namespace Verantis::Pavilo
