/*
 * Takes stock of what the client holds and reports it in three ways. Everything gathers the scene,
 * the content repositories and the features' counters into one list, largest first. RefreshData
 * reduces it to counts by type and compares them with the last count; DumpData writes each entry
 * with its size to a file. LogGarbage works without that list: it measures the heap before and
 * after unloading. Print ties the three to buttons and shows the lines left by the first two.
 */
#include "ui/tools/MemoryData.h"

#include <malloc.h>

#include <algorithm>
#include <set>

#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/content/Repositories.h"
#include "engine/app/Application.h"
#include "engine/app/Library.h"
#include "engine/base/TypeName.h"
#include "engine/data/Files.h"
#include "engine/data/Text.h"
#include "engine/device/Audio.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Renderers.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/DeveloperGui.h"
#include "engine/widgets/Image.h"

namespace Verantis::Core {

namespace {

// One object of the engine. Sizes are those of the object itself, and of a texture's pixels.
struct MemoryDataSet {
    MemoryDataType type;
    std::string name, typeName;
    int64_t size;
};

int64_t SizeOf(const Object& object) {
    // The cast to void gives the start of the whole object, even when the reference is to a base
    // inside it. malloc_usable_size needs exactly the address that malloc gave, so this only works
    // for objects with a heap block of their own, and it includes the block's rounding.
    return static_cast<int64_t>(malloc_usable_size(const_cast<void*>(dynamic_cast<const void*>(&object))));
}

MemoryDataType TypeOf(const Component& component) {
    // The order decides: a game class derived from one of these engine classes counts with the
    // engine's kind, not as a script.
    if (dynamic_cast<const MeshRenderer*>(&component)) return MemoryDataType::Mesh;
    if (dynamic_cast<const AudioSource*>(&component)) return MemoryDataType::AudioManager;
    if (dynamic_cast<const PropertyTween*>(&component)) return MemoryDataType::Animation;
    const bool isOfTheGame = FullTypeName(typeid(component)).starts_with("Verantis::");
    return isOfTheGame ? MemoryDataType::Script : MemoryDataType::Components;
}

const Texture* TextureOf(const Component& component) {
    const auto* image = dynamic_cast<const Image*>(&component);
    const auto* renderer = dynamic_cast<const SpriteRenderer*>(&component);
    const SpritePointer sprite = image ? image->GetSprite() : renderer ? renderer->GetSprite() : nullptr;
    return sprite ? sprite->Source.get() : nullptr;
}

void Collect(const SceneObject& object, std::vector<MemoryDataSet>& sets, std::set<const Texture*>& textures) {
    sets.push_back({MemoryDataType::GameObject, object.Name(), "SceneObject", SizeOf(object)});
    for (const auto& component : object.Components()) {
        sets.push_back({TypeOf(*component), object.Name(), TypeNameOf(*component), SizeOf(*component)});
        // A set, as many components can draw from one texture: its pixels are to be counted once.
        if (const Texture* texture = TextureOf(*component)) textures.insert(texture);
        if (sets.back().type == MemoryDataType::Mesh) {
            sets.push_back({MemoryDataType::Materials, object.Name(), "Material", sizeof(Material)});
        }
    }
    for (size_t index = 0; index < object.ChildCount(); ++index) Collect(object.Child(index), sets, textures);
}

MemoryData::InstanceCounts Instances() {
    MemoryData::InstanceCounts counts;
    for (const auto& count : MemoryData::InstanceCounters()) count(counts);
    return counts;
}

void CollectContent(std::vector<MemoryDataSet>& sets) {
    if (const Service<SoundRepository> sounds; sounds) {
        constexpr int BytesPerSecond = 44100 * 4;
        for (const AudioClipPointer& clip : sounds->GetEntries()) {
            // Estimated from the length, not measured: a clip of 2 seconds counts as 352800 bytes.
            const auto size = static_cast<int64_t>(clip->Seconds() * BytesPerSecond);
            sets.push_back({MemoryDataType::Audio, clip->Name(), "AudioClip", size});
        }
    }
    if (const Service<SpriteArrayRepository> sheets; sheets) {
        for (const std::string& name : sheets->GetKeys()) {
            sets.push_back({MemoryDataType::ScriptableObject, name, "SpriteArrayDefinition",
                            static_cast<int64_t>(sizeof(SpriteArrayDefinition))});
        }
    }
    for (const auto& [name, count] : Instances()) {
        const bool isContent = name.ends_with("Definition");
        const MemoryDataType type = isContent ? MemoryDataType::ScriptableObject : MemoryDataType::Other;
        // One entry for each object counted, so that the numbers by type are right; the size of 0
        // keeps them out of the sums.
        sets.insert(sets.end(), static_cast<size_t>(count), {type, "", name, 0});
    }
}

std::vector<MemoryDataSet> Everything() {
    const Renderer& screen = Application::Current().GetRenderer();
    std::vector<MemoryDataSet> sets{
        {MemoryDataType::RenderTexture, "screen", "Renderer", int64_t{4} * screen.Width() * screen.Height()}};
    CollectContent(sets);
    std::set<const Texture*> textures;
    Collect(Application::Current().Scene.Root(), sets, textures);
    for (const Texture* texture : textures) {
        const int64_t size = int64_t{4} * texture->Width() * texture->Height();
        sets.push_back({MemoryDataType::Texture, texture->Name(), "Texture", size});
    }
    // By size and then by name, both descending. DumpData keeps this order inside each type.
    std::ranges::sort(sets, std::greater(), [](const MemoryDataSet& set) { return std::tie(set.size, set.name); });
    return sets;
}

std::string FourDigits(int count) {
    const std::string digits = std::to_string(count);
    // Pads 7 to 0007. A number of more than four digits stays whole, as the smaller size keeps the
    // subtraction from wrapping.
    return std::string(4 - std::min<size_t>(4, digits.size()), '0') + digits;
}

std::string Percent(int64_t value, int64_t of) {
    return NumberText(of ? 100.0 * static_cast<double>(value) / static_cast<double>(of) : 0, 2) + "%";
}

}  // namespace

std::string MemoryData::GetMemString(int64_t bytes) {
    if (bytes < 1024) return std::to_string(bytes) + " b";
    const double kilobytes = static_cast<double>(bytes) / 1024;
    if (kilobytes < 1024) return NumberText(kilobytes, 3) + " kb";
    return NumberText(kilobytes / 1024, 3) + " mb";
}

std::string MemoryData::GetFilename(const DateTime& time) { return time.Format("yyyy-MM-dd-HH-mm-ss") + ".log"; }

void MemoryData::Print(DeveloperGui& gui) {
    if (gui.Button("Sample", 100)) RefreshData();
    if (gui.Button("Dump", 100)) lines = {"Written to " + DumpData().string()};
    // nextLog is both switch and time: set to now, it makes the test below log at once.
    if (gui.Button(nextLog > 0 ? "Stop the log" : "Log", 100)) nextLog = nextLog > 0 ? 0 : RealTime();
    if (nextLog > 0 && RealTime() >= nextLog) {
        constexpr double Pause = 5;
        nextLog = RealTime() + Pause;
        LogGarbage();
    }
    for (const std::string& line : lines) gui.Label(line);
}

std::vector<std::function<void(MemoryData::InstanceCounts&)>>& MemoryData::InstanceCounters() {
    // Made on the first call, so that a feature may add its counter during static initialization,
    // in whatever order.
    static std::vector<std::function<void(InstanceCounts&)>> counters;
    return counters;
}

void MemoryData::LogGarbage() const {
    const size_t before = mallinfo2().uordblks;
    Application::Current().GetLibrary().UnloadUnused();
    // Gives free pages back to the system, which doesn't change the bytes in use that are compared
    // here.
    malloc_trim(0);
    const size_t after = mallinfo2().uordblks;
    // If usage has grown meanwhile, the unsigned difference would wrap to a huge number.
    const size_t freed = before > after ? before - after : 0;
    std::string text = "[GC]Collected " + std::to_string(freed / 1024) + " kBytes of Garbage";
    for (const auto& [name, count] : Instances()) {
        text += "\nInstances of " + name + ": " + std::to_string(count);
    }
    Logger::Log(text);
}

void MemoryData::RefreshData() {
    const std::vector<MemoryDataSet> sets = Everything();
    // The old counts move out and counting starts from nothing, so a type that has died out gets
    // no line.
    const auto before = std::exchange(typeCount, {});
    for (const MemoryDataSet& set : sets) ++typeCount[set.type];
    lines = {"Total: " + std::to_string(sets.size())};
    for (const auto& [type, count] : typeCount) {
        const auto old = before.find(type);
        // A type that is new shows no change. From 120 to 115 the line reads 0115, the name and
        // -5; a rise has no plus sign.
        const int change = old == before.end() ? 0 : count - old->second;
        lines.push_back(FourDigits(count) + "  " + EnumName(type) + (change ? "  " + std::to_string(change) : ""));
    }
}

std::filesystem::path MemoryData::DumpData() {
    std::map<MemoryDataType, std::vector<MemoryDataSet>> byType;
    std::map<MemoryDataType, int64_t> memory;
    const std::vector<MemoryDataSet> all = Everything();
    int64_t total = 0;
    for (const MemoryDataSet& set : all) {
        byType[set.type].push_back(set);
        memory[set.type] += set.size;
        total += set.size;
    }
    std::string text = GetMemString(total) + "\t" + std::to_string(all.size()) + "\t Total\n";
    for (const auto& [type, sets] : byType) {
        // Here the share is of everything, further down of the type: with 40 mb in all and 20 mb
        // of textures, the type has 50%, and a texture of 5 mb has 25%.
        text += GetMemString(memory[type]) + "\t" + Percent(memory[type], total) + "\t" + std::to_string(sets.size()) +
                "\t" + EnumName(type) + "\n";
    }
    const struct mallinfo2 heap = mallinfo2();  // With all that is no object of the engine.
    // uordblks leaves out the large blocks that malloc maps separately; hblkhd holds these and
    // belongs to both sums.
    text += "\nUsedSize:\t" + GetMemString(static_cast<int64_t>(heap.uordblks + heap.hblkhd));
    text += "\nHeapSize:\t" + GetMemString(static_cast<int64_t>(heap.arena + heap.hblkhd)) + "\n";
    for (const auto& [type, sets] : byType) {
        text += "\n#### " + EnumName(type) + " ####\n";
        for (const MemoryDataSet& set : sets) {
            text += GetMemString(set.size) + "\t" + Percent(set.size, memory[type]) + "\t" + set.typeName + "\t" +
                    (set.name.empty() ? "-" : set.name) + "\n";
        }
    }
    auto file = Application::Current().DataFolder / "memdump" / GetFilename(DateTime::Local());
    WriteFile(file, text);
    return file;
}

}  // namespace Verantis::Core
