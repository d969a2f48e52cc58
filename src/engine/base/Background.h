#pragma once

#include <chrono>
#include <future>
#include <utility>

#include "engine/base/Task.h"

// Work that would hold up a frame, beside the main thread. It works on what it is given, and touches nothing else:
//
//     auto file = InBackground([picture] { return picture.EncodeJpeg(75); });
//     co_await Done(file);
//     Send(file.get());  // What the work throws arrives here.
namespace Engine {

// At the end of a thread: frees what SDL keeps for it, such as the text of an error.
struct ThreadEnd {
    ~ThreadEnd();
};

template <class Work>
auto InBackground(Work work) {
    return std::async(std::launch::async, [work = std::move(work)] {
        const ThreadEnd end;
        return work();
    });
}

template <class Result>
bool IsDone(const std::future<Result>& work) {
    return work.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

template <class Result>
Until Done(const std::future<Result>& work) {
    return Until([&work] { return IsDone(work); });
}

}  // namespace Engine
