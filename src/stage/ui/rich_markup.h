// Markup in rich texts. A tag holds up to its partner, or to the end:
//
//     <b> <i> <u> <s> <sub> <sup> <mark>                  bold, italic, underlined, struck out, lowered, raised, marked
//     <lowercase> <uppercase> <smallcaps>
//     <color=red> <color=#rrggbbaa> <#rrggbb>
//     <size=20> <size=150%>
//     <link=id>                                           can be clicked
//     <sprite=3>                                          stands for itself, as does <br>
//
// Whatever else stands between < and > is text.
#pragma once
#include "stage/ui/rich_text_layout.h"

namespace stage {

struct RichMarkup {
    std::vector<RichLook> looks; // one for each character
    std::vector<std::string> links;
};
RichMarkup readMarkup(std::u32string_view text, const RichTextSettings& settings);

// Knows tags of its own in the rich text of its object, and takes them out of sight.
class MarkupReader {
public:
    virtual void readMarkup(std::u32string_view text, std::vector<RichLook>& looks) = 0;

protected:
    ~MarkupReader() = default;
};

} // namespace stage
