/*
 * Walks the fixed table of start data in order, priming one back end call from each answer member.
 */
#include "client/StartData.h"

#include "backend/JsonCall.h"
#include "engine/base/Log.h"

namespace Verantis::Core {

void DistributeStartData(const Json& startData) {
    for (const StartDataPart& part : StartDataParts) {
        Guard(part.Member, [&] { JsonCall::Prime(part.Source, part.Method, startData[part.Member]); });
    }
}

}  // namespace Verantis::Core
