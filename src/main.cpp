#include <malloc.h>

#include <cstdio>
#include <exception>

#include "client/Client.h"
#include "client/ClientOptions.h"

int main(int count, char** arguments) {
    using namespace Verantis::Core;
    mallopt(M_MMAP_THRESHOLD, 256 * 1024);  // Pictures that are freed go back to the system at once.
    // Without a graphics card SDL allocates for every call; that memory stays between two frames.
    mallopt(M_TRIM_THRESHOLD, 4 * 1024 * 1024);
    try {
        const ClientOptions options = ClientOptions::Read({arguments + 1, arguments + count});
        if (options.Help) return std::fputs(ClientOptions::Usage(), stdout) < 0;
        return RunClient(options);
    } catch (const BadOption& error) {
        std::fprintf(stderr, "zoo: %s\n", error.what());
        return 2;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "zoo: %s\n", error.what());
        return 1;
    }
}
