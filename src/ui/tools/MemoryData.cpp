#include "ui/tools/MemoryData.h"

#include <malloc.h>

#include <algorithm>
#include <set>

#include "engine/app/Application.h"
#include "engine/base/TypeName.h"
#include "engine/data/Files.h"
#include "engine/data/Text.h"
#include "engine/draw/Renderers.h"
#include "engine/widgets/DeveloperGui.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

namespace {

// One object of the engine. Sizes are those of the object itself, and of a texture's pixels.
struct MemoryDataSet {
    MemoryDataType type;
    std::string name, typeName;
    int64_t size;
};

int64_t SizeOf(const Object& object) {
    return static_cast<int64_t>(malloc_usable_size(const_cast<void*>(dynamic_cast<const void*>(&object))));
}

MemoryDataType TypeOf(const Component& component) {
    return dynamic_cast<const View*>(&component) ? MemoryDataType::Script : MemoryDataType::Components;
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
        if (const Texture* texture = TextureOf(*component)) textures.insert(texture);
    }
    for (size_t index = 0; index < object.ChildCount(); ++index) Collect(object.Child(index), sets, textures);
}

std::vector<MemoryDataSet> EverythingInTheScene() {
    std::vector<MemoryDataSet> sets;
    std::set<const Texture*> textures;
    Collect(Application::Current().Scene.Root(), sets, textures);
    for (const Texture* texture : textures) {
        const int64_t size = int64_t{4} * texture->Width() * texture->Height();
        sets.push_back({MemoryDataType::Texture, texture->Name(), "Texture", size});
    }
    std::ranges::sort(sets, std::greater(), [](const MemoryDataSet& set) { return std::tie(set.size, set.name); });
    return sets;
}

std::string FourDigits(int count) {
    const std::string digits = std::to_string(count);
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
    for (const std::string& line : lines) gui.Label(line);
}

void MemoryData::RefreshData() {
    const std::vector<MemoryDataSet> sets = EverythingInTheScene();
    const auto before = std::exchange(typeCount, {});
    for (const MemoryDataSet& set : sets) ++typeCount[set.type];
    lines = {"Total: " + std::to_string(sets.size())};
    for (const auto& [type, count] : typeCount) {
        const auto old = before.find(type);
        const int change = old == before.end() ? 0 : count - old->second;
        lines.push_back(FourDigits(count) + "  " + EnumName(type) + (change ? "  " + std::to_string(change) : ""));
    }
}

std::filesystem::path MemoryData::DumpData() {
    std::map<MemoryDataType, std::vector<MemoryDataSet>> byType;
    std::map<MemoryDataType, int64_t> memory;
    int64_t total = 0;
    for (const MemoryDataSet& set : EverythingInTheScene()) {
        byType[set.type].push_back(set);
        memory[set.type] += set.size;
        total += set.size;
    }
    std::string text = GetMemString(total) + "\t Total\n";
    for (const auto& [type, sets] : byType) {
        text += GetMemString(memory[type]) + "\t" + Percent(memory[type], total) + "\t" + std::to_string(sets.size()) +
                "\t" + EnumName(type) + "\n";
    }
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
