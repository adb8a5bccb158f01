// Custom events: whoever knows the name fires them, and the last listener answers.
#pragma once
#include "stage/core/event.h"
#include "stage/core/value.h"
#include <map>

namespace audio {

using stage::Value;
// The event's name, then whatever comes with it.
using EventArguments = Value::List;

// How much its listeners get: everything, or so many arguments behind the name. A name has one kind at a time.
enum class BGMEventFuncType : std::int32_t {
    CustomEventReturnHandler = 1,
    CustomEventReturnHandler1arg = 3,
    CustomEventReturnHandler2args,
    CustomEventReturnHandler3args
};

class BGMCustomEventHandler {
public:
    using Listener = stage::Callback<const EventArguments&, Value&>; // the answer, none at first
    using Kind = BGMEventFuncType;

    // Makes the name one of this kind, unless it has listeners of this kind already.
    void AddCustomEventListener(const std::string& name, Listener listener, Kind kind = Kind::CustomEventReturnHandler);
    // The last equal one. With the last of its kind the name has none any more, whatever it was.
    void RemoveCustomEventListener(const std::string& name, const Listener& listener,
                                   Kind kind = Kind::CustomEventReturnHandler);
    void RemoveCustomEventListener(const std::string& name);

    // None where nobody listens. Too few arguments are an index error.
    Value FireEvent(const EventArguments& arguments);

    std::size_t listeners() const;

private:
    std::map<std::string, Kind> CustomEventFuncTypeDict;
    std::map<std::pair<std::string, Kind>, stage::Event<const EventArguments&, Value&>> m_listeners;
};

} // namespace audio
