// A dialog over the running game with a list, as high as that needs and the screen allows. It goes with the game.
#pragma once
#include "app/screens/dialog.h"
#include "app/screens/look.h"
#include "host/sandbox_events.h"

namespace app {

struct DialogViewInfo;

class SheetDialog : public BackDialog {
public:
    stage::Ref<stage::SceneObject> m_content; // of the list
    stage::Ref<stage::Button> m_close;
    stage::Ref<stage::RectTransform> m_card;

    bool OnBackEvent() override;
    void OnBackButtonClicked() { OnBackEvent(); }

    void onWake() override;
    void onEnable() override;
    void onDisable() override;
    void onLateUpdate() override;

protected:
    virtual const DialogViewInfo& view() const = 0;

    // The rows.
    void clearRows() const;
    void fitToRows() const; // when some have come or gone

private:
    void OnNetworkClose(const host::SandboxEventNetworkClose&) { OnBackEvent(); }

    DESCRIBE(SheetDialog, m_content, m_close, m_card)
};

struct Sheet {
    stage::Ref<stage::Text> title;
    stage::Ref<stage::SceneObject> bar;   // between title and list, if there is one
    stage::Ref<stage::SceneObject> depot; // for what is copied into the list
};
// Fills the root, on which the dialog stands already.
Sheet addSheet(const stage::Ref<stage::SceneObject>& root, const stage::Ref<SheetDialog>& dialog, bool hasBar);

// A row has a picture of 100 units at its left end, a text or two beside it, and up to two buttons, counted from the
// right.
stage::Ref<stage::SceneObject> addRow(const char* name, const stage::Parent& depot);
void putPicture(const stage::Ref<stage::SceneObject>& picture);
enum class RowText { alone, upper, lower };
stage::Ref<stage::Text> addRowText(const char* name, const stage::Parent& row, RowText place);
stage::Ref<stage::Button> addRowButton(const char* name, const stage::Parent& row, int place, look::Emphasis emphasis);

} // namespace app
