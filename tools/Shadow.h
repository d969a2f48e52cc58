#pragma once

#include "tools/Artwork.h"

namespace Tools {

// What a picture casts on the ground: the light comes from the upper left, so it falls to the lower right, the longer
// the higher the thing is; also when the picture is shown mirrored. It is soft, so half the pixels will do.
Picture CastShadow(const Picture& picture, bool mirrored);

// Keeps white animals from melting into the paper of cards and banners.
Picture DrawRim(Picture picture);

}  // namespace Tools
