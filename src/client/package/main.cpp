// For the build: writes the record that tells which version's files a package carries.
#include "host/streaming_assets_info.h"
#include "settings/build.h"
#include "stage/core/files.h"
#include "stage/core/object_stream.h"

int main(int, char** words) {
    const host::StreamingAssetsInfo info{settings::Build::VERSION_STRING};
    stage::writeFile(words[1], stage::writeObject(info));
}
