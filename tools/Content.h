#pragma once

namespace Tools {

class Build;

// Builds everything below the source folder; look at the build's Errors afterwards.
void BuildContent(Build& build);

}  // namespace Tools
