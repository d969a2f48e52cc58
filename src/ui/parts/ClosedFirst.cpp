/*
 * Makes ClosedFirst known as a view; it adds no behaviour here.
 */
#include "ui/parts/ClosedFirst.h"

#include "engine/layout/Views.h"

namespace Verantis::Core {

static const Views<ClosedFirst> knownClosedFirst;

}  // namespace Verantis::Core
