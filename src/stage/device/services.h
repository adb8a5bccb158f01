// What the client asks of the phone, as notes that the phone takes up. Without a phone they stay notes.
#pragma once
#include "stage/core/maths.h"
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace stage {

struct Services {
    // By the system's names, such as "android.permission.RECORD_AUDIO". Whoever requests one goes on and looks later.
    std::set<std::string> permissions;
    std::vector<std::string> requestedPermissions;

    struct Haptic {
        float amplitude = 0;
        float frequency = 0;
        float duration = 0; // seconds; 0: a short knock
    };
    std::optional<Haptic> haptic; // felt from now on; the phone takes it, and one without amplitude stops it

    bool keepsScreenOn = false; // else it goes dark when the player has set it to

    // For a text that is being edited. What is written on it arrives as from any other (`Input::type`).
    struct Keyboard {
        enum class Keys { letters, sentences, email, password, integer, decimal, digits };
        Keys keys = Keys::letters;
        bool severalLines = false; // return begins a new one, else it ends the edit
        bool showsText = true;     // in a box of its own, as it may lie over the field
        std::u16string text;       // as the field shows it: only dots of a password
        int caret = 0;             // before which unit; the phone may move it
        Rect place;                // of the caret, on the screen that is drawn: an input method shows its words beside it
    };
    // None: it is put away, by the field when its edit ends, or by the player, who ends the edit so.
    std::shared_ptr<Keyboard> keyboard;

    std::string clipboard;
    std::vector<std::string> openedAddresses; // in the phone's browser
};

} // namespace stage
