#include "client/program.h"
#include "stage/device/platform.h"

int main(int count, char** words) {
    stage::Platform platform;
    platform.facts = stage::DeviceFacts::ofThisMachine("sandbox-client");
    return client::runProgram(platform, {words + 1, words + count});
}
