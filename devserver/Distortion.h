#pragma once

#include "devserver/Json.h"

namespace DevServer {

// What a broken or hostile back end might answer instead: parts are missing, doubled, null, of another kind, absurdly
// large or small, or hostile texts. The same seed distorts likewise.
Json Distort(const Json& answer, unsigned seed);

}  // namespace DevServer
