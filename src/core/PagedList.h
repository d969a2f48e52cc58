#pragma once

#include <algorithm>
#include <functional>
#include <span>
#include <utility>
#include <vector>

#include "core/Namespace.h"
#include "engine/base/Event.h"

namespace Verantis::Core {

// A list that tells when it changes.
template <class T>
class ObservableList : public Object {
public:
    const std::vector<T>& Items() const { return items; }

    void UpdateData(std::vector<T> data) {  // Instead of all that it has.
        items = std::move(data);
        Changed();
    }
    void Add(T item) {
        items.push_back(std::move(item));
        Changed();
    }
    void InsertRange(size_t index, const std::vector<T>& added) {
        items.insert(items.begin() + std::min(index, items.size()), added.begin(), added.end());
        Changed();
    }
    size_t RemoveAll(const std::function<bool(const T&)>& unwanted) {
        const size_t removed = std::erase_if(items, unwanted);
        if (removed > 0) Changed();
        return removed;
    }
    Event<> OnChanged;

protected:
    virtual void Changed() { OnChanged(); }

    std::vector<T> items;
};

// A list cut into pages, one of which is open. Pages count from 0.
template <class T>
class PagedList : public ObservableList<T> {
public:
    bool IsEndless = false;  // After the last page comes the first.

    void UpdateData(std::vector<T> data, int page = 0) {
        currentPage = page;
        ObservableList<T>::UpdateData(std::move(data));
    }
    int ItemsPerPage() const { return itemsPerPage; }
    void SetItemsPerPage(int count) {  // The first item of the open page stays on it.
        const int firstShown = currentPage * itemsPerPage;
        count = std::max(1, count);
        if (std::exchange(itemsPerPage, count) == count) return;
        currentPage = firstShown / itemsPerPage;
        Changed();
    }

    int PageCount() const { return (static_cast<int>(this->items.size()) + itemsPerPage - 1) / itemsPerPage; }
    int CurrentPageIndex() const { return currentPage; }
    void JumpToPage(int index) {
        index = Existing(index);
        if (std::exchange(currentPage, index) != index) OnSubsetChanged();
    }
    // To the first item that the function accepts. Null, and no jump, when there is none.
    const T* JumpToItem(const std::function<bool(const T&)>& find) {
        const auto found = std::ranges::find_if(this->items, find);
        if (found == this->items.end()) return nullptr;
        JumpToPage(static_cast<int>(found - this->items.begin()) / itemsPerPage);
        return &*found;
    }
    bool HasNextPage() const { return currentPage + 1 < PageCount(); }
    bool HasPreviousPage() const { return currentPage > 0; }
    void NextPage() { JumpToPage(currentPage + 1); }
    void PreviousPage() { JumpToPage(currentPage - 1); }

    std::span<const T> GetSubset(int index) const {  // The items of a page.
        const size_t first = std::min(this->items.size(), static_cast<size_t>(Existing(index)) * itemsPerPage);
        return std::span(this->items).subspan(first, std::min<size_t>(itemsPerPage, this->items.size() - first));
    }
    Event<> OnSubsetChanged;  // Other items, or another page.

protected:
    void Changed() override {
        currentPage = std::clamp(currentPage, 0, std::max(0, PageCount() - 1));
        this->OnChanged();
        OnSubsetChanged();
    }

private:
    // Of pages that don't exist the nearest, or in an endless list the one that they stand for.
    int Existing(int index) const {
        const int count = std::max(1, PageCount());
        return IsEndless ? (index % count + count) % count : std::clamp(index, 0, count - 1);
    }

    int itemsPerPage = 5;
    int currentPage = 0;
};

}  // namespace Verantis::Core
