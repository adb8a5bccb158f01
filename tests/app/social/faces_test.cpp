/*
 * Checks that a name cut to a width loses whole visible characters, so a family, a flag or a toned
 * thumb built from several code points stays in one piece.
 */
#include "app/social/faces.h"
#include "support/app.h"
#include <gmock/gmock.h>

namespace app {

class Faces : public AppTest {
protected:
    Faces() { stage::addFonts(); }
};

TEST_F(Faces, NamesAreCutBetweenWhatIsSeen) {
    std::vector<std::string> names;
    for (int width = 40; width < 160; ++width) {
        const std::string name = fitted("Ann👨‍👩‍👧🇩🇰👍🏽", 22, float(width));
        // Kept only when it differs from the last one, which reduces 120 widths to the six cuts.
        if (names.empty() || names.back() != name) names.push_back(name);
    }
    const char* const expected[] = {"A...",
                                    "An...",
                                    "Ann...",
                                    "Ann👨‍👩‍👧...",
                                    "Ann👨‍👩‍👧🇩🇰...",
                                    "Ann👨‍👩‍👧🇩🇰👍🏽"};
    EXPECT_THAT(names, testing::ElementsAreArray(expected));
}

} // namespace app
