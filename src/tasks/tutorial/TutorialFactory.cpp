/*
 * Builds a tutorial from its XML definition and the progress stored for the player. Load has to
 * come first and keeps the definitions and the pointer presets. CreateTutorial then finds the one
 * asked for, makes its steps, lays the stored progress over them and mends the gaps. A preset that
 * can't be read costs only itself, while an XmlError in a tutorial's steps costs that whole
 * tutorial and gives null.
 */
#include "tasks/tutorial/TutorialFactory.h"

#include <algorithm>
#include <ranges>

#include "core/Logger.h"
#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<TutorialFactory> offerTutorialFactory;

// --- Pointers

// What the element doesn't say is as before.
static PointerConfig ReadPointer(const Xml& definition, const PointerConfig& before) {
    const auto number = [&](const char* name, float otherwise) {
        return static_cast<float>(definition.Number(name, otherwise));
    };
    return {.OffsetX = number("offsetX", before.OffsetX),
            .OffsetY = number("offsetY", before.OffsetY),
            .Rotation = number("rotation", before.Rotation),
            .Delay = number("delay", before.Delay)};
}

// Whatever is wrong in the definitions is a warning: the game goes on without it.
static void Warn(const std::string& problem) { Logger::Log("[Tutorial]" + problem, LogLevel::Warning); }

void TutorialFactory::Load(const Xml& section) {
    tutorials = Xml::Parse(section.Markup());  // The section itself would keep the whole manifest.
    pointerPresets.clear();
    const Xml presets = section.Child("pointerPresets");
    for (const Xml& preset : presets ? presets.Children("pointerPreset") : std::vector<Xml>()) {
        try {
            // The right side of an assignment runs first, so a preset that can't be read leaves no
            // entry behind. Of two with the same id the later one wins.
            pointerPresets[preset.Attribute("id")] = ReadPointer(preset, {});
        } catch (const XmlError& problem) {
            Warn(problem.what());
        }
    }
}

// What the element says itself goes before its preset: with offsetX 10 and rotation 90 in the
// preset, an element with rotation 45 gives 10 and 45. With an unknown preset the pointer is still
// made, from the defaults.
PointerConfig TutorialFactory::LoadPointer(const Xml& definition) const {
    const std::string name = definition.Attribute("preset");
    const auto preset = pointerPresets.find(name);
    if (preset != pointerPresets.end()) return ReadPointer(definition, preset->second);
    if (!name.empty()) Warn("Preset not found! Tried to load pointer presetId '" + name + "'");
    return ReadPointer(definition, {});
}

// --- Steps

static std::string TextOf(const Xml& definition, const char* child) {
    const Xml element = definition.Child(child);
    if (!element) definition.Fail(std::string("a step needs <") + child + ">");
    return element.Text();
}

std::unique_ptr<TutorialStep> TutorialFactory::CreateStep(const Xml& definition) const {
    auto step = std::make_unique<TutorialStep>();
    step->StepId = TextOf(definition, "stepID");
    step->Headline = TextOf(definition, "headline");
    step->Text = TextOf(definition, "text");
    for (const Xml& button : definition.Children("activebutton")) {
        step->TutorialButtons.push_back({.Id = button.Attribute("id"), .SubId = button.Attribute("subId")});
        // Without a pointer element the button may be touched but gets no arrow.
        if (const Xml pointer = button.Child("pointer")) step->TutorialButtons.back().Pointer = LoadPointer(pointer);
    }
    // These may be touched too, but seeing one doesn't count as the step being possible, so the
    // guide's lock can still run out.
    for (const Xml& button : definition.Children("ignorebutton")) {
        step->TutorialButtons.push_back(
            {.Id = button.Attribute("id"), .SubId = button.Attribute("subId"), .IsNeeded = false});
    }
    for (const Xml& action : definition.Children("action")) {
        step->Actions.push_back({.Name = action.Attribute("name"), .Value = action.Attribute("value")});
    }
    for (const Xml& condition : definition.Children("condition")) {
        // A condition of an unknown type is left out, and the step keeps the others.
        if (auto made = TutorialCondition::Create(bus, condition)) step->Conditions.push_back(std::move(made));
    }
    return step;
}

// Steps outside a composite have group 0. Outer composites are numbered 1, 2 and so on as they
// come, and one nested in another keeps the outer number, so that together they are one group. All
// steps land in one flat list in the order of the document, on which MendProgress relies.
void TutorialFactory::AddSteps(const Xml& around, int group, TutorialSteps& steps) const {
    int lastGroup = 0;
    for (const Xml& definition : around.Children("tutorialstep")) {
        if (definition.Attribute("type") == "composite") {
            AddSteps(definition, group != 0 ? group : ++lastGroup, steps);
        } else {
            steps.push_back(CreateStep(definition));
            steps.back()->Group = group;
        }
    }
}

TutorialSteps TutorialFactory::CreateSteps(const Xml& tutorial) const {
    TutorialSteps steps;
    AddSteps(tutorial, 0, steps);
    return steps;
}

// --- The whole

// A word that only a newer client knows reads as the first one.
template <class T>
static T ReadName(const std::string& name) {
    const auto value = ParseEnum<T>(name, IgnoreCase);
    if (!value) Warn("There is no " + TypeId::Of<T>().Name() + " " + name);
    return value.value_or(T{});
}

static std::vector<TutorialFulfilledAction> ReadFulfilledActions(const Xml& tutorial) {
    std::vector<TutorialFulfilledAction> actions;
    const Xml list = tutorial.Child("tutorialfullfilled");
    for (const Xml& action : list ? list.Children("action") : std::vector<Xml>()) {
        actions.push_back(
            {.Type = ReadName<FulfilledActionType>(action.Attribute("name")), .Value = action.Attribute("value")});
    }
    return actions;
}

// The report of a step may have got lost. One follows the other, and who stops within a group begins it anew.
static void MendProgress(const TutorialSteps& steps) {
    bool isPast = false;
    int groupToDo = 0;
    // From the end backwards, so that one step that counts as done marks all before it. Take A,
    // B1, B2 and C, with B1 and B2 in one group and A and B1 stored as fulfilled: C and B2 are
    // still to do, B1 shares the group of B2 and is reset, and A stays done.
    for (const auto& step : std::views::reverse(steps)) {
        isPast = isPast || (step->Fulfilled && (step->Group == 0 || step->Group != groupToDo));
        if (!isPast) groupToDo = step->Group;
        step->Fulfilled = isPast;
    }
}

std::shared_ptr<Tutorial> TutorialFactory::CreateTutorial(const TutorialProgress& progress,
                                                          ITutorialManager& manager) try {
    if (!tutorials) {
        Warn("Trying to create tutorial but tutorial data not loaded, yet!");
        return nullptr;
    }
    const Xml definition = tutorials.FindInDocument("tutorial", "type", progress.Type);
    if (!definition) {
        Warn("Could not find tutorial node in xml for type: " + progress.Type);
        return nullptr;
    }
    const TutorialType type = ReadName<TutorialType>(progress.Type);
    // All steps are made before any progress is reported, so a definition that fails here sends
    // nothing to the manager.
    TutorialSteps steps = CreateSteps(definition);
    for (const auto& step : steps) {
        const auto stored = std::ranges::find(progress.Progress, step->StepId, &ProgressEntry::StepId);
        if (stored == progress.Progress.end()) {
            manager.UpdateServerProgressEntry(step->CurrentProgress(type));
        } else {
            step->RestoreProgress(*stored);
        }
    }
    MendProgress(steps);
    return std::make_shared<Tutorial>(bus, type, std::move(steps), ReadFulfilledActions(definition));
} catch (const XmlError& problem) {  // The others go on.
    Warn(problem.what());
    return nullptr;
}

}  // namespace Verantis::Pavilo
