/*
 * Rebuilds one layout below its host object with the texts of one language, and about twice a
 * second compares the newest save time in the layout folder with the one it was built from.
 */
#include "engine/layout/LayoutPreview.h"

#include <algorithm>

#include "engine/data/TextFiles.h"
#include "engine/widgets/Services.h"

namespace Engine {

namespace {

std::filesystem::file_time_type LastSaved(const std::filesystem::path& folder) {
    std::filesystem::file_time_type last{};
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        if (file.is_regular_file()) last = std::max(last, file.last_write_time());
    }
    return last;
}

}  // namespace

void LayoutPreview::Show() {
    Host().DestroyChildren();
    Services().Localize = [texts = ReadTexts(textFolder, language)](const std::string& key) {
        const auto found = texts.find(key);
        return found == texts.end() ? key : found->second;
    };
    // Taken before the layouts are read: a save in the meantime then still counts as a change at
    // the next look.
    shown = LastSaved(layoutFolder);
    layouts = std::make_unique<Layouts>(layoutFolder, true);
    layouts->Find(name).Instantiate(Host());
}

void LayoutPreview::OnFrame(float gameSeconds) {
    sinceLook += gameSeconds;
    if (sinceLook < 0.5F) return;
    sinceLook = 0;
    if (LastSaved(layoutFolder) != shown) Show();
}

}  // namespace Engine
