#pragma once

#include <ctime>
#include <functional>

namespace Verantis::Pavilo {

// Of this thread's own work: others may want the processor too.
inline double ProcessorMilliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

inline double ProcessorMilliseconds(const std::function<void()>& work) {
    const double start = ProcessorMilliseconds();
    work();
    return ProcessorMilliseconds() - start;
}

}  // namespace Verantis::Pavilo
