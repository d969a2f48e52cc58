/*
 * Turns a package's groups of card ids into counts by id, once summed over all groups and once as
 * an entry for each group, so that an empty group still gives an entry.
 */
#include "store/PaymentRecords.h"

#include "store/PaymentCards.h"

namespace Verantis::Pavilo {

OrderedMap<int, int> VOPaymentConfig::GetPreviewValues() const {
    OrderedMap<int, int> counts;
    for (const auto& group : RewardCards) {
        for (const int card : group) ++counts[card];
    }
    return counts;
}

std::vector<PaymentSelectionEntryData> VOPaymentConfig::GetInfoValues() const {
    std::vector<PaymentSelectionEntryData> entries;
    for (const auto& group : RewardCards) {
        auto& entry = entries.emplace_back();
        for (const int card : group) ++entry.Cards[card];
    }
    return entries;
}

}  // namespace Verantis::Pavilo
