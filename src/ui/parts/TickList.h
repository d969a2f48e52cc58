#pragma once

#include "engine/base/Contains.h"
#include "engine/widgets/Button.h"
#include "ui/parts/ListProvider.h"

namespace Verantis::Core {

// A list whose rows the player ticks. What is ticked stays so when the items come anew: they are known by their Id.
// Each row has a public member Tick, its Toggle, which SetData switches off.
//
//     TickList<ListProvider<LetterRow, Letter>> letters;
template <class List>
class TickList : public List {
    using Data = std::vector<typename List::Item>;

public:
    Data Ticked() const {
        Data ticked;
        for (const auto* row : this->GetComponents()) {
            const auto* item = this->ItemOf(row->Host());  // None while the rows change over to fewer items.
            if (item && row->Tick->Value()) ticked.push_back(*item);
        }
        return ticked;
    }
    void UpdateData(Data items) {
        const Data ticked = Ticked();
        List::UpdateData(std::move(items));
        for (const auto* row : this->GetComponents()) {
            if (Contains(ticked, this->ItemOf(row->Host())->Id, &Data::value_type::Id)) row->Tick->SetValue(true);
        }
    }
};

}  // namespace Verantis::Core
