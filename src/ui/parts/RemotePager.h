#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/layout/Bindings.h"
#include "ui/parts/Pager2.h"

namespace Verantis::Core {

// A pager for a long list of which the back end sends one page at a time:
//
//     RemotePager pager{11};                              // So many items on each.
//     bind("Pager", pager);                               // <Pager name="Pager"/>
//     pager.Wanted.Connect(this, &MailWindow::AskFor);    // void AskFor(int offset): the player has turned to it.
//     pager.Setup(answer.Offset, answer.Total);           // This one has come.
class RemotePager : public Object {
public:
    explicit RemotePager(int itemsPerPage) : itemsPerPage(itemsPerPage) {}

    void Setup(int offset, int total) {
        page = offset / itemsPerPage + 1;
        pager->Setup(static_cast<int>((int64_t{total} + itemsPerPage - 1) / itemsPerPage), page);
    }
    // The last item of the last page may have gone meanwhile: then the page before it is wanted. For answers only,
    // since whoever shows an old one again would ask without end.
    bool TurnsBack(int offset, bool isEmpty) {
        const bool turns = isEmpty && offset > 0;
        if (turns) Wanted(std::max(0, offset - itemsPerPage));
        return turns;
    }
    Event<int> Wanted;

    void Bind(const char* name, Bindings& bind) {
        bind(name, pager);
        if (pager) pager->OnPageChanged.Connect(this, &RemotePager::AskForPage);
    }

private:
    void AskForPage() {
        if (pager->CurrentPage() == page) return;
        page = pager->CurrentPage();
        Wanted((page - 1) * itemsPerPage);
    }

    const int itemsPerPage;
    int page = 0;  // That has come, or was asked for last.
    Ref<Pager2> pager;
};

}  // namespace Verantis::Core
