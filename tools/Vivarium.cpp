/*
 * Renders the tanks, their objects and their animals into the files that are downloaded, and
 * returns the XML definitions that refer to them. BuildVivarium makes all habitats first, because
 * they hold the spots, depths and scales by which the rest is placed. Then each category and each
 * animal becomes a piece of work that runs in parallel and fills two XML elements of its own.
 * Pieces caches rendered sprites and writes a bundle for each platform. Names tie the definitions
 * to the bundles, so ClipName and ObjectName serve both sides.
 */
#include "tools/Vivarium.h"

#include <algorithm>
#include <boost/json.hpp>
#include <cmath>
#include <map>
#include <stdexcept>

#include "engine/base/Contains.h"
#include "engine/data/Files.h"
#include "tools/Build.h"
#include "tools/Bundle.h"
#include "tools/Figure.h"
#include "tools/Files.h"
#include "tools/Sheets.h"
#include "tools/Svg.h"

namespace Tools {

namespace fs = std::filesystem;
namespace json = boost::json;
using Engine::Xml;

namespace {

constexpr const char* Served = "cdn/misc/vivarium/v1/";
constexpr const char* Platforms[] = {"win", "android", "ios", "webgl"};
constexpr const char* Categories[] = {"terrarium", "aquarium", "aviary"};
constexpr int DepthOfLayer = 10;      // What stands between two layers finds room there.
constexpr int FirstSortingOrder = 2;  // Of depth 0.

struct Point {
    float X, Y;  // From the lower left of the tank, upwards.
};
float Distance(Point a, Point b) { return std::hypot(a.X - b.X, a.Y - b.Y); }

// Where an animal or an object stands. Both makers put in at least one spot, and the code that
// places things relies on it when it takes the first. An object has just that one.
struct TankPlace {
    std::vector<Point> Spots;  // The first is home.
    int Depth;
    float Scale;
};
struct Layer {
    std::string Name;
    int Depth;
    Point Corner;
};
// The order of Animals matters: a place's index plus 1 ends the names of its clips and positions.
// Objects are found by kind, which is the id of their circle.
struct Habitat {
    std::string Category, Name;
    std::vector<Layer> Layers;
    std::vector<TankPlace> Animals;
    std::map<std::string, TankPlace> Objects;
};

std::string Text(float number) {
    std::string text = std::to_string(number);
    text.erase(text.find_last_not_of('0') + 1);
    return text.ends_with('.') ? text.substr(0, text.size() - 1) : text;
}

void Set(Xml element, std::initializer_list<std::pair<const char*, std::string>> attributes) {
    for (const auto& [name, value] : attributes) element.SetAttribute(name, value);
}

// --- Definitions

void DefinePicture(Xml component, const char* kind) {  // For the park, while the player holds it over its house.
    Xml visual = component.AddChild("visualobject");
    visual.SetAttribute("id", "picture");
    Set(visual.AddChild("element").AddChild(kind), {{"offsetX", "0"}, {"offsetY", "16"}, {"zOffset", "-0.612"}});
}

Xml DefineGameObject(Xml& objects, const std::string& id, const char* type, const char* size) {
    Xml object = objects.AddChild("gameobject");
    Set(object, {{"id", id}, {"type", type}});
    Set(object.AddChild("occupation").AddChild("rect"), {{"x", "0"}, {"y", "0"}, {"width", size}, {"height", size}});
    return object;
}

// --- What is downloaded

// A drawing, with everything that it is made from.
struct Source {
    fs::path File;
    std::string Key;

    // The key holds the drawing's whole text and a fingerprint of each file in shared and rigs. A
    // change in any of these gives new keys to what is rendered from the drawing, even if it uses
    // none of them.
    explicit Source(const fs::path& file) : File(file), Key(ReadSource(file)) {
        for (const char* folder : {"shared", "rigs"}) {
            for (const fs::path& other : Engine::ListFiles(Near(folder))) Key += Fingerprint(ReadSource(other));
        }
    }
    fs::path Near(const std::string& folder) const { return File.parent_path().parent_path() / folder; }
};

// The rendered pieces of the figures that share a bundle.
class Pieces {
public:
    Pieces(Build& build, const Source& source) : build(build), source(source) {}

    // The names of its sprites.
    const std::vector<std::string>& Add(const Figure& figure, const std::string& name, float scale) {
        // Whatever changes the pixels has to be in this key, since a file that exists is taken as
        // it is, without rendering. Name and scale keep the figures of one drawing apart.
        const std::string key = build.Version + source.Key + name + Text(scale);
        const fs::path file = build.Output("cache/" + Fingerprint(key) + ".sprites");
        if (!fs::exists(file)) build.MakeOnce(key, file, [&] { SaveSprites(figure.Render(scale), file); });
        sheet.Drawings.push_back({source.File, file, LoadSpriteNames(file), ""});
        // A reference into the sheet: use it before the next Add, which may move the list.
        return sheet.Drawings.back().Pictures;
    }
    std::vector<Sprite> Load() const { return LoadSprites(sheet.Drawings.back().Rendered); }

    void WriteBundles(const std::string& folder, const std::string& name, const json::array& figures) {
        const std::map<std::string, std::string> texts{{"figures", json::serialize(figures)}};
        // The description is part of the key: a new movement makes new bundles, though the sprites
        // stay the same. Call this after the last Add, as the sheet goes out as it then stands.
        const std::string key = build.Version + source.Key + texts.at("figures");
        sheet.Name = name;
        for (const char* platform : Platforms) WriteBundleFor(folder + platform, key, texts);
    }

private:
    void WriteBundleFor(const std::string& folder, const std::string& key,
                        const std::map<std::string, std::string>& texts) {
        const std::string name = folder + "/" + sheet.Name;
        const fs::path path = build.Output(Served + name);
        // The name outside contains the platform, the key for MakeOnce does not: all four
        // platforms ask for the same content under one key.
        build.MakeIfChanged({path}, "vivarium/" + name, Fingerprint(key),
                            [&] { build.MakeOnce(key + sheet.Name, path, [&] { WriteBundle(sheet, path, texts); }); });
    }

    Build& build;
    const Source& source;
    Sheet sheet;
};

void WritePicture(Build& build, const Source& source, const std::string& name, const std::function<Sprite()>& make) {
    const fs::path path = build.Output(Served + name + ".png");
    build.MakeIfChanged({path}, "vivarium/" + name, Fingerprint(build.Version + source.Key),
                        [&] { WriteTexture(make(), path); });
}

// --- Tanks

class HabitatMaker {
public:
    HabitatMaker(Build& build, const std::string& category, const fs::path& file) : build(build), source(file) {
        LoadDrawing(drawing, file);
        // The second number of data-origin is the y of the tank's bottom in the drawing. SVG
        // counts y downwards, so the places subtract theirs from it. Fewer than two numbers make
        // at(1) throw.
        height = Numbers(drawing.document_element().attribute("data-origin").value()).at(1);
        habitat = {category, file.stem(), {}, {}, {}};
    }

    Habitat Make() {
        // Lets the first layer get depth 0 and the next one 10. Animals that follow this second
        // layer stand at 19, just below a third one at 20, and objects there count up from 11.
        // Groups with any other data-places are passed over.
        int depth = -DepthOfLayer;
        for (const auto& group : drawing.document_element().children("g")) {
            const std::string_view places = group.attribute("data-places").value();
            if (places.empty()) AddLayer(group, depth += DepthOfLayer);
            if (places == "animals") AddAnimals(group, depth + DepthOfLayer - 1);
            if (places == "objects") AddObjects(group, depth + 1);
        }
        return std::move(habitat);
    }

private:
    void AddLayer(const pugi::xml_node& group, int depth) {
        const std::string layer = group.attribute("id").value();
        const std::string name = layer + "_" + habitat.Name + "_1";
        const std::string folder = "enclosures/" + habitat.Category + "/";
        const Figure figure(drawing, name, layer);
        Pieces pieces(build, source);
        const auto& sprites = pieces.Add(figure, folder + name, 1);
        if (sprites.empty()) throw std::runtime_error("nothing is to be seen of " + layer);
        habitat.Layers.push_back({layer, depth, {0, 0}});
        // A layer that moves becomes a bundle and keeps the corner 0, 0; one that stands still
        // goes on to become a plain PNG, placed by its corner.
        if (figure.Moves()) return pieces.WriteBundles(folder + "bundles/", name, {Sway(figure, sprites, group)});
        Sprite picture = pieces.Load().front();
        // The pivot is a share of the sprite, so pivot times size leads from its lower left to the
        // pivot, and the minus sign leads back: 200 wide with pivot 0.25 gives -50.
        habitat.Layers.back().Corner = {std::round(static_cast<float>(-picture.Pivot[0] * picture.Width)),
                                        std::round(static_cast<float>(-picture.Pivot[1] * picture.Height))};
        WritePicture(build, source, folder + "images/" + name, [&] { return picture; });
    }

    json::object Sway(const Figure& figure, const std::vector<std::string>& sprites, const pugi::xml_node& group) {
        pugi::xml_document rig;
        Load(rig, source.Near("rigs") / (std::string(group.attribute("data-rig").value()) + ".xml"));
        const auto root = rig.document_element();
        json::object description = figure.Describe(sprites);
        description["movements"] = json::array{json::object{{"tracks", figure.Tracks(root)}}};
        const json::object step{{"movement", 0}, {"seconds", root.attribute("seconds").as_float(1)}};
        description["animations"] = json::array{json::object{{"name", "sway"}, {"steps", json::array{step}}}};
        return description;
    }

    void AddAnimals(const pugi::xml_node& places, int depth) {
        for (const auto& path : places.children("path")) {
            std::string way = path.attribute("d").value();
            // Only the letters M and L and commas are blanked, and Numbers stops at anything else,
            // so a place has to be drawn with straight lines in absolute coordinates.
            std::ranges::replace_if(
                way, [](char letter) { return letter == 'M' || letter == 'L' || letter == ','; }, ' ');
            const std::vector<float> numbers = Numbers(way.c_str());
            if (numbers.size() < 2) throw std::runtime_error("a place for an animal needs a point");
            TankPlace place{{}, depth, path.attribute("data-scale").as_float(1)};
            // At height 100, M10,20 L30,40 gives the spots (10, 80) and (30, 60), the first being
            // home. A number without a partner is left out.
            for (size_t index = 0; index + 1 < numbers.size(); index += 2) {
                place.Spots.push_back({numbers[index], height - numbers[index + 1]});
            }
            habitat.Animals.push_back(place);
        }
    }

    void AddObjects(const pugi::xml_node& places, int depth) {
        for (const auto& circle : places.children("circle")) {
            const Point point{circle.attribute("cx").as_float(), height - circle.attribute("cy").as_float()};
            // Each circle gets the next depth, so objects of a group don't share one, and its
            // radius serves as the scale. A second circle with the same id replaces the first.
            habitat.Objects[circle.attribute("id").value()] = {{point}, depth++, circle.attribute("r").as_float(1)};
        }
    }

    Build& build;
    const Source source;
    pugi::xml_document drawing;
    float height;
    Habitat habitat;
};

// --- Animals

class AnimalMaker {
public:
    // The life of the animal, its clips and movements, lies beside the drawing as an .xml of the
    // same name. It must name a habitat from the list, which has to outlive the maker.
    AnimalMaker(Build& build, const fs::path& file, const std::vector<Habitat>& habitats)
        : build(build), source(file), name(file.stem()) {
        LoadDrawing(drawing, file);
        Load(life, fs::path(file).replace_extension(".xml"));
        const std::string_view habitatName = Life().attribute("habitat").value();
        const auto found = std::ranges::find(habitats, habitatName, &Habitat::Name);
        if (found == habitats.end()) throw std::runtime_error("there is no such habitat");
        habitat = &*found;
    }

    // Males and females share a set of files, babies have their own.
    void Make(Xml& components, Xml& objects) {
        const std::string baby = name + "_baby";
        Pieces adults(build, source), babies(build, source);
        // Describe also adds its sprites to the Pieces it is given, and arguments are evaluated
        // before the call, so the sheet is complete when WriteBundles starts.
        adults.WriteBundles("animals/", name, {Describe("male", adults), Describe("female", adults)});
        babies.WriteBundles("animals/", baby, {Describe("baby", babies)});
        // The name alone and _1 show the male, _0 the female; all three of a baby show the same.
        WriteCursor(name, "male");
        WriteCursor(name + "_0", "female");
        WriteCursor(name + "_1", "male");
        for (const char* ending : {"", "_0", "_1"}) WriteCursor(baby + ending, "baby");
        DefineLife(components);
        DefineObject(objects, name);
        DefineObject(objects, baby);
    }

private:
    pugi::xml_node Life() const { return life.document_element(); }

    // The "still" one is a picture of its own, without what shows only now and then.
    pugi::xml_document Variant(std::string_view variant, std::string_view use = "") const {
        pugi::xml_document chosen;
        // A deep copy, because KeepOnly removes for good and the other variants still need the
        // whole drawing.
        chosen.reset(drawing);
        KeepOnly(chosen.document_element(), {variant, use});
        return chosen;
    }

    json::object Describe(const std::string& variant, Pieces& pieces) {
        constexpr float Detail = 1.5F;  // Turned pieces need more pixels than they cover.
        const std::string full = name + "_" + variant;
        const Figure figure(Variant(variant), full);
        json::object description = figure.Describe(pieces.Add(figure, full, Detail));
        json::array movements;
        const auto shape = Life().find_child_by_attribute("variant", "name", variant.c_str());
        // MakeStep refers to movements by their position among these children, so each of them has
        // to get its entry here, in this order.
        for (const auto& movement : Life().children("movement")) {
            json::array tracks;  // What comes later counts.
            for (const auto& part : {Life().child("rest"), shape, movement}) {
                for (const json::value& track : figure.Tracks(part)) tracks.push_back(track);
            }
            movements.push_back({{"tracks", tracks}, {"tilt", movement.attribute("tilt").as_float()}});
        }
        description["movements"] = movements;
        const float scale = shape.attribute("scale").as_float(1) * Life().attribute("scale").as_float(1);
        json::array animations;
        // The ways between spots are worked into the steps, so each place needs clips of its own:
        // 3 places and 4 clips give 12 animations.
        for (size_t place = 0; place < habitat->Animals.size(); ++place) {
            for (const auto& clip : Life().children("clip")) {
                animations.push_back({{"name", ClipName(clip, place)}, {"steps", Steps(clip, place, scale)}});
            }
        }
        description["animations"] = animations;
        return description;
    }

    // A clip swim at index 0 becomes swim_1. DefineClips uses the same names, and they have to
    // match those in the bundle.
    static std::string ClipName(const pugi::xml_node& clip, size_t place) {
        return clip.attribute("name").value() + ("_" + std::to_string(place + 1));
    }

    json::array Steps(const pugi::xml_node& clip, size_t index, float scale) const {
        const TankPlace& place = habitat->Animals[index];
        const std::vector<Point>& spots = place.Spots;
        const bool turns = Life().attribute("turns").as_bool(true);
        Point from = spots.front();
        bool mirrored = spots.size() > 1 && from.X < spots[1].X;  // As it came home.
        json::array steps;
        for (const auto& step : clip.children("step")) {
            const auto goal = step.attribute("to");
            // The remainder lets one clip serve places with fewer spots: goal 5 of 3 spots is spot
            // 2. With a single spot every goal is home, and such steps fall out below.
            const Point to = goal ? spots[goal.as_uint() % spots.size()] : from;
            if (goal && Distance(from, to) == 0) continue;  // It is there already.
            constexpr float AlmostUpright = 20;
            // On a way that is nearly vertical it keeps facing as before: from x 100 to 115
            // nothing changes, to 70 it is mirrored.
            if (std::abs(to.X - from.X) > AlmostUpright) mirrored = to.X < from.X;
            json::object made = MakeStep(step, from, to, Haste(index));
            made["scale"] = scale * place.Scale;
            made["mirrored"] = mirrored && turns;
            steps.push_back(made);
            from = to;
        }
        return steps;
    }

    // Neighbours don't move in time with each other.
    static float Haste(size_t place) { return 0.85F + 0.05F * static_cast<float>(place * 5 % 7); }

    json::object MakeStep(const pugi::xml_node& step, Point from, Point to, float haste) const {
        const std::string name = step.attribute("movement").value();
        const auto movement = Life().find_child_by_attribute("movement", "name", name.c_str());
        if (!movement) throw std::runtime_error("there is no movement " + name);
        const auto number = [&](const char* attribute, float otherwise) {  // Of the step, or else of the movement.
            return step.attribute(attribute).as_float(movement.attribute(attribute).as_float(otherwise));
        };
        const float way = Distance(from, to);
        // A way takes as long as the speed says: 300 at speed 100 and haste 1 gives 3 seconds.
        // Without a way the seconds count.
        const float seconds = haste * (way > 0 ? way / number("speed", 100) : number("seconds", 3));
        const float stride = number("stride", 0);
        const float cycles = stride > 0 ? way / stride : seconds * number("rate", 0.4F);
        // Whole cycles end where they began, so the next step sets in without a jump. A way of 300
        // with a stride of 80 is 3.75, thus 4; without a stride, 3 seconds at a rate of 0.4 are
        // 1.2, thus 1. Standing still with a stride gives 0, raised to 1.
        const int whole = std::max(1, static_cast<int>(std::lround(cycles)));
        const auto& movements = Life().children("movement");
        return {{"movement", std::distance(movements.begin(), std::ranges::find(movements, movement))},
                {"seconds", seconds},
                {"cycles", whole},
                {"fromX", from.X},
                {"fromY", from.Y},
                {"toX", to.X},
                {"toY", to.Y},
                {"hops", stride > 0 ? whole : 1},
                {"height", number("height", 0)}};
    }

    void WriteCursor(const std::string& pictureName, const char* variant) {
        WritePicture(build, source, "cursor/" + pictureName, [&] {
            return Figure(Variant(variant, "still"), pictureName).RenderWhole(Life().attribute("scale").as_float(1));
        });
    }

    // --- Definitions

    std::string ComponentName() const { return "tank_" + name; }

    // Adults and babies share this component. Each place is listed with the spot that is its home,
    // and its suffix is the number that ends the clip names of that place.
    void DefineLife(Xml& components) const {
        Xml component = components.AddChild("gamecomponent");
        component.SetAttribute("id", ComponentName());
        component.AddChild("type").SetAttribute("id", habitat->Name);
        DefinePicture(component, "movieclip");
        Xml positions = component.AddChild("positions");
        Xml clips = component.AddChild("animationclipsdata");
        for (size_t index = 0; index < habitat->Animals.size(); ++index) {
            const Point home = habitat->Animals[index].Spots.front();
            const std::string number = std::to_string(index + 1);
            Set(positions.AddChild("element"),
                {{"id", "place" + number}, {"suffix", number}, {"offsetX", Text(home.X)}, {"offsetY", Text(home.Y)}});
            DefineClips(clips, index);
        }
    }

    void DefineClips(Xml clips, size_t place) const {
        for (const auto& clip : Life().children("clip")) {
            Xml element = clips.AddChild("animationclip");
            const std::string clipName = ClipName(clip, place);
            const int order = habitat->Animals[place].Depth + FirstSortingOrder;
            Set(element, {{"id", clipName}, {"clip", clipName}, {"depth", std::to_string(order)}});
            // The first clip of the life opens each place; start carries the number of the place,
            // not a flag.
            if (clip == Life().child("clip")) element.SetAttribute("start", place + 1);
            // Every clip can be followed by every clip of the same place, itself included. The
            // probability belongs to the one that follows, so a clip's chance is the same
            // whichever clip came before.
            for (const auto& next : Life().children("clip")) {
                Set(element.AddChild("transition"),
                    {{"id", ClipName(next, place)}, {"probability", next.attribute("chance").as_string("1")}});
            }
        }
    }

    void DefineObject(Xml& objects, const std::string& id) const {
        Xml object = DefineGameObject(objects, id, "animal", "1");
        for (const char* gender : {"male", "female"}) {
            Set(object.AddChild("component"), {{"id", "base"},
                                               {"type", "animatedobject"},
                                               {"compref", ComponentName()},
                                               {"skin", id},
                                               {"state", gender}});
        }
    }

    Build& build;
    const Source source;
    const std::string name;
    pugi::xml_document drawing, life;
    const Habitat* habitat = nullptr;
};

// --- What all tanks of a category have in common

std::string ObjectName(const std::string& category, const std::string& kind) {
    return "enclitem_" + category + "_" + kind;
}

// All habitats of a category share one enclosure object and one component; each habitat adds its
// own list of layers.
void DefineTank(const std::string& category, const std::vector<Habitat>& habitats, Xml& components, Xml& objects) {
    const std::string id = "tank_" + category;
    Xml component = components.AddChild("gamecomponent");
    component.SetAttribute("id", id);
    Xml tank = DefineGameObject(objects, "enc_" + category, "enclosure", "2");
    std::vector<std::string> known;
    for (const Habitat& habitat : habitats) {
        if (habitat.Category != category) continue;
        Xml layers = component.AddChild("layers");
        // Three layers at 0, 10 and 20 give 30, which is above the animals that come after the
        // last layer, at 29.
        const int deepest = DepthOfLayer * static_cast<int>(habitat.Layers.size());
        Set(layers, {{"type", habitat.Name}, {"max_depth", std::to_string(deepest)}});
        for (const Layer& layer : habitat.Layers) {
            Set(layers.AddChild("element"), {{"name", layer.Name},
                                             {"depth", std::to_string(layer.Depth)},
                                             {"offsetX", Text(layer.Corner.X)},
                                             {"offsetY", Text(layer.Corner.Y)}});
            // Habitats may have layers of the same name; the object gets one component for each
            // name, not for each habitat.
            if (Engine::Contains(known, layer.Name)) continue;
            known.push_back(layer.Name);
            Set(tank.AddChild("component"),
                {{"id", layer.Name}, {"type", "tank"}, {"compref", id}, {"skin", layer.Name}, {"state", "neutral"}});
        }
        for (const auto& [kind, place] : habitat.Objects) {
            Set(layers.AddChild("element"),
                {{"name", ObjectName(category, kind)}, {"depth", std::to_string(place.Depth)}});
        }
    }
}

// The drawings of a category's objects stand beside those of the park.
class ObjectMaker {
public:
    ObjectMaker(Build& build, const std::string& category, const std::vector<Habitat>& habitats)
        : build(build), source(build.Source / "art/objects" / ("enclitem_" + category + ".svg")), category(category) {
        LoadDrawing(drawing, source.File);
        for (const Habitat& habitat : habitats) {
            if (habitat.Category == category) own.push_back(&habitat);
        }
    }

    void Make(Xml& components, Xml& objects) {
        for (const std::string& kind : Words(drawing.document_element().attribute("data-variants").value())) {
            const std::string name = ObjectName(category, kind);
            Xml component = components.AddChild("gamecomponent");
            component.SetAttribute("id", "tank_" + name);
            DefinePicture(component, "image");
            Xml positions = component.AddChild("positions");
            for (const Habitat* habitat : own) {
                const auto place = habitat->Objects.find(kind);
                if (place == habitat->Objects.end()) {
                    // Each kind has to have its circle in every habitat of the category; one that
                    // lacks it stops the work for the category.
                    throw std::runtime_error("the habitat " + habitat->Name + " has no place for it: " + kind);
                }
                const Point spot = place->second.Spots.front();
                Set(positions.AddChild("element"),
                    {{"id", habitat->Name}, {"offsetX", Text(spot.X)}, {"offsetY", Text(spot.Y)}});
                WriteObject(name + "_" + habitat->Name, kind, place->second);
            }
            Set(DefineGameObject(objects, name, "enclosureobject", "1").AddChild("component"),
                {{"id", "base"},
                 {"type", "object"},
                 {"compref", "tank_" + name},
                 {"skin", name},
                 {"state", "neutral"}});
        }
    }

private:
    // Each habitat gets a bundle of its own, because the scale of the place is written into the
    // only step. The copy keeps the drawing whole for the next kind.
    void WriteObject(const std::string& name, const std::string& kind, const TankPlace& place) {
        constexpr float Detail = 2;
        pugi::xml_document chosen;
        chosen.reset(drawing);
        KeepOnly(chosen.document_element(), {kind});
        const Figure figure(chosen, name);
        Pieces pieces(build, source);
        json::object description = figure.Describe(pieces.Add(figure, name, Detail));
        const json::object step{{"movement", 0}, {"scale", place.Scale}};  // The client knows where.
        description["movements"] = json::array{json::object{{"tracks", json::array()}}};
        description["animations"] = json::array{json::object{{"name", "stand"}, {"steps", json::array{step}}}};
        pieces.WriteBundles("enclosureobjects/", name, {description});
    }

    Build& build;
    const Source source;
    const std::string category;
    pugi::xml_document drawing;
    std::vector<const Habitat*> own;
};

// Names the file in what goes wrong.
template <class Work>
void About(const fs::path& file, const Work& work) try {
    work();
} catch (const std::exception& error) {
    const std::string_view problem = error.what();
    // A message that already names the file goes on unchanged, so the name is not there twice.
    if (problem.find(file.filename().string()) != std::string_view::npos) throw;
    throw std::runtime_error(file.string() + ": " + std::string(problem));
}

std::vector<Habitat> MakeHabitats(Build& build, const fs::path& art) {
    std::vector<std::pair<std::string, fs::path>> files;
    for (const char* category : Categories) {
        for (const fs::path& file : FilesBelow(art / category, ".svg")) files.emplace_back(category, file);
    }
    // Sized beforehand, so that each piece of work writes to a slot of its own without a lock, and
    // the order is that of the files.
    std::vector<Habitat> habitats(files.size());
    build.Fail(RunInParallel(files.size(), [&](size_t index) {
        const std::pair<std::string, fs::path>& work = files[index];
        About(work.second, [&] { habitats[index] = HabitatMaker(build, work.first, work.second).Make(); });
    }));
    return habitats;
}

}  // namespace

std::vector<Xml> BuildVivarium(Build& build) {
    const fs::path art = build.Source / "art/vivarium";
    if (!fs::exists(art)) return {};
    const std::vector<Habitat> habitats = MakeHabitats(build, art);
    // A failed drawing leaves an empty habitat behind, and what follows would build on it.
    if (!build.Errors.empty()) return {};

    // Each piece of work writes into elements of its own.
    struct Work {
        fs::path File;
        std::function<void(Xml& components, Xml& objects)> Make;
        Xml Components = Xml::Create("gamecomponents"), Objects = Xml::Create("gameobjects");
    };
    std::vector<Work> works;
    for (const std::string category : Categories) {
        works.push_back({art / category, [&, category](Xml& components, Xml& objects) {
                             DefineTank(category, habitats, components, objects);
                             ObjectMaker(build, category, habitats).Make(components, objects);
                         }});
    }
    for (const fs::path& file : FilesBelow(art / "animals", ".svg")) {
        works.push_back({file, [&, file](Xml& components, Xml& objects) {
                             AnimalMaker(build, file, habitats).Make(components, objects);
                         }});
    }
    build.Fail(RunInParallel(works.size(), [&](size_t index) {
        Work& work = works[index];
        About(work.File, [&] { work.Make(work.Components, work.Objects); });
    }));
    std::vector<Xml> definitions;
    // Collected in the order of the works, not in that in which they finished, so the result is
    // the same each time.
    for (const Work& work : works) definitions.insert(definitions.end(), {work.Components, work.Objects});
    return definitions;
}

}  // namespace Tools
