// Archives of resource files, which the engine unpacks.
#pragma once
#include <string>

namespace host {

// Into the storage folder; answers 0 when all that it holds lies there. A file of a former version gives way to a
// folder of this one, and the reverse. From any thread.
int unpackArchive(const std::string& archive);

} // namespace host
