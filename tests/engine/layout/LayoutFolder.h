#pragma once

#include <fstream>
#include <string>

#include "tests/TemporaryFolder.h"

// A folder for the layouts of one test.
struct LayoutFolder : TemporaryFolder {
    void Write(const std::string& name, const std::string& text) const {
        std::ofstream(Path / (name + ".xml")) << text;
    }
};
