#include "client/program.h"
#include "stage/device/platform.h"
#include <ctime>
#include <dlfcn.h>
#include <pthread.h>

// Mesa 22.3, where it draws on the processor, frees the fence of a drawn picture while the thread that has drawn it may
// still hold the fence's mutex. That thread would unlock what is somebody else's memory by then, and damage the heap.
// So all libraries destroy their mutexes here, which waits for whoever holds one. Who destroys his own would wait for
// ever: after a second it goes on as it would without this.
extern "C" [[gnu::visibility("default")]] int pthread_mutex_destroy(pthread_mutex_t* mutex) noexcept {
    static const auto destroy =
        reinterpret_cast<decltype(&pthread_mutex_destroy)>(::dlsym(RTLD_NEXT, "pthread_mutex_destroy"));
    timespec end{};
    ::clock_gettime(CLOCK_MONOTONIC, &end);
    ++end.tv_sec;
    if (::pthread_mutex_clocklock(mutex, CLOCK_MONOTONIC, &end) == 0) ::pthread_mutex_unlock(mutex);
    return destroy(mutex);
}

int main(int count, char** words) {
    stage::Platform platform;
    platform.facts = stage::DeviceFacts::ofThisMachine("sandbox-client");
    return client::runProgram(platform, {words + 1, words + count});
}
