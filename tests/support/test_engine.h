#pragma once
#include "native/engine/control.h"

// A fresh stand-in engine for one test: initialised, with our callbacks registered but not served.
class TestEngine {
public:
    enum Start { started, notStarted };
    explicit TestEngine(Start start = started);
    ~TestEngine();
    TestEngine(const TestEngine&) = delete;

    standin::Control* operator->() const { return &m_control; }
    operator standin::Control&() const { return m_control; }

    // The last call that was noted, as text.
    std::string lastCall() const;

private:
    standin::Control& m_control;
};
