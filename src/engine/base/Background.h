#pragma once

#include <chrono>
#include <future>
#include <utility>

#include "engine/base/Task.h"

// Work that would hold up a frame, beside the main thread. It works on what it is given, and touches nothing else:
//
//     const auto file = InBackground([picture] { return picture.EncodeJpeg(75); });
//     co_await Done(file);
//     Send(file.get());  // What the work throws arrives here.
namespace Engine {

template <class Work>
auto InBackground(Work work) {
    return std::async(std::launch::async, std::move(work)).share();
}

template <class Result>
Until Done(const std::shared_future<Result>& work) {
    return Until([work] { return work.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
}

}  // namespace Engine
