#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "engine/layout/Layouts.h"

namespace Engine {

// Shows one layout with its samples and the texts that ship, without a game, and again whenever a layout changes.
class LayoutPreview : public Component {
public:
    LayoutPreview(const std::filesystem::path& content, std::string name, std::string language = "English")
        : layoutFolder(content / "layouts"),
          textFolder(content / "texts"),
          name(std::move(name)),
          language(std::move(language)) {}

    void OnCreated() override { Show(); }
    void OnFrame(float gameSeconds) override;

private:
    void Show();

    std::filesystem::path layoutFolder, textFolder;
    std::string name, language;
    std::unique_ptr<Layouts> layouts;
    std::filesystem::file_time_type shown;
    float sinceLook = 0;
};

}  // namespace Engine
