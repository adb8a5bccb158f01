// Which hooks a class has for itself is known when it is compiled: the others are never called.
#pragma once
#include <type_traits>

// The hook's bit, or 0 for a class T that leaves it as Base has it.
#define HOOK(T, Base, name, bit)                                                                                       \
    ([]<class Self>(Self*) -> unsigned {                                                                               \
        constexpr bool overridden = requires { stage::detail::alike(&Self::name, &Base::name); };                      \
        static_assert(overridden, "The scene would never call this class's " #name ". Override it in public, with "    \
                                  "the same parameters, and give nothing else in the class that name.");               \
        if constexpr (overridden)                                                                                      \
            return std::is_same_v<decltype(&Self::name), decltype(&Base::name)> ? 0u : 1u << int(bit);                 \
        return 0;                                                                                                      \
    }(static_cast<T*>(nullptr)))

namespace stage::detail {
template <class Owner, class Base, class... Arguments>
void alike(void (Owner::*)(Arguments...), void (Base::*)(Arguments...));
}
