// Questions to the device that several rooms have.
#pragma once
#include <string>

namespace settings {

namespace Util {

enum class ePermissionType : int { kMicrophone, kReadStorage, kWriteStorage };

bool CheckNetwork();
const char* GetNetworkTypeString();
// What needs no permission has it.
bool hasPermission(ePermissionType type);
// Answers nothing: look again later.
void requirePermission(ePermissionType type);
// Desktop builds find their libraries below the current folder.
void InitWindows();

} // namespace Util

namespace SetEnvPath {

// Puts a folder in front of PATH, unless that names it already.
void SetPath(const std::string& dllPath);

} // namespace SetEnvPath
} // namespace settings
