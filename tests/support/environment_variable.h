// An environment variable, for one test.
#pragma once
#include <cstdlib>
#include <string>

class EnvironmentVariable {
public:
    explicit EnvironmentVariable(const char* name)
        : m_name(name)
        , m_former(std::getenv(name) ? std::getenv(name) : "") {}
    // A variable that was unset or empty before is removed; otherwise its former value returns.
    ~EnvironmentVariable() { m_former.empty() ? unsetenv(m_name) : setenv(m_name, m_former.c_str(), 1); }
    void operator=(const char* value) { setenv(m_name, value, 1); }
    // Only while it is set, as a string cannot be made from a null pointer.
    std::string get() const { return std::getenv(m_name); }

private:
    const char* m_name;
    const std::string m_former;
};
