#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "engine/layout/Layouts.h"

namespace Engine {

// Shows one layout with its samples, without a game, and again whenever somebody saves a layout file.
class LayoutPreview : public Component {
public:
    LayoutPreview(std::filesystem::path folder, std::string name) : folder(std::move(folder)), name(std::move(name)) {}

    void OnCreated() override { Show(); }
    void OnFrame(float gameSeconds) override;

private:
    void Show();

    std::filesystem::path folder;
    std::string name;
    std::unique_ptr<Layouts> layouts;
    std::filesystem::file_time_type shown;
    float sinceLook = 0;
};

}  // namespace Engine
