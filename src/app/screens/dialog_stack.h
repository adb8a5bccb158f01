// The app's dialogs that are open, in the order in which they were opened.
#pragma once
#include "foundation/singleton.h"

namespace app {

// A kind of dialog, told from others by its address: two with the same template are two kinds. It outlives its dialogs.
struct DialogViewInfo {
    const char* PrefabPath;
    bool UpWebView = false; // above the web page that is shown
};

namespace DialogViewConst {

inline constexpr DialogViewInfo QuitGameDialogBg{"Prefabs/QuitGameDialogBgPrefab"};
inline constexpr DialogViewInfo QuitGameDialog{"Prefabs/Ui/QuitGameDialog"};
inline constexpr DialogViewInfo GameQuitMenu{"Prefabs/Ui/GameQuitMenu"};
inline constexpr DialogViewInfo UpdateRemindDialog{"Prefabs/Ui/UpdateRemindDialog"};
inline constexpr DialogViewInfo FriendInvitationDialog{"Prefabs/Ui/FriendInvitationDialog"};
inline constexpr DialogViewInfo SquadInvitationDialog{"Prefabs/Ui/SquadInvitationDialog"};
inline constexpr DialogViewInfo SettingDialog{"Prefabs/Ui/SettingDialog"};
inline constexpr DialogViewInfo PrivateRoomSettingDialog{"Prefabs/Ui/PrivateRoomSettingDialog"};
inline constexpr DialogViewInfo LuaConsole{"Prefabs/Ui/LuaConsole"};
inline constexpr DialogViewInfo PopUpDialog{"Prefabs/Ui/Dialog/DialogPrefab"};
inline constexpr DialogViewInfo PaymentDialog{"Prefabs/Ui/PaymentDialog"};
inline constexpr DialogViewInfo ChooseServerCanvas{"Prefabs/Ui/ChooseServerCanvas"};
inline constexpr DialogViewInfo SetUserNickname{"Prefabs/Ui/SetUserNickname"};

} // namespace DialogViewConst

class DialogStack : public foundation::Singleton<DialogStack> {
public:
    using Object = stage::Ref<stage::SceneObject>;

    // The one that is open already, or a new one. None without a template.
    Object Push(const DialogViewInfo& info);
    template <class T> stage::Ref<T> Push(const DialogViewInfo& info) {
        const Object dialog = Push(info);
        return dialog ? dialog->component<T>() : stage::Ref<T>();
    }
    // Closes the top one.
    void Pop();
    // Closes it wherever it stands. False when it is not open.
    bool TryPop(const DialogViewInfo& info);
    void PopAll(); // also what is closing by itself
    // It closes by itself; from now on another of its kind can open.
    void Forget(const Object& dialog);

    // One more that belongs to the caller.
    static Object Show(const DialogViewInfo& info);
    static void Desotry(const Object& dialog) { stage::destroy(dialog); }

private:
    struct Open {
        const DialogViewInfo* info;
        Object object;
    };
    // Without those that somebody else destroyed.
    std::vector<Open>& open();

    std::vector<Open> m_UIViewData; // the top one is the last
    std::vector<Object> m_closing;
};

} // namespace app
