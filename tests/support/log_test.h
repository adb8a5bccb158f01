// An app whose log is recorded until it is gone.
#pragma once
#include "support/app.h"
#include "support/log_recorder.h"
#include <gmock/gmock.h>

class LogTest : protected LogRecorder, public AppTest {
protected:
    bool said(std::string_view part) const {
        return std::any_of(lines.begin(), lines.end(), [=](auto& line) { return line.find(part) != line.npos; });
    }
};
