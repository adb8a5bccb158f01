/*
 * Checks a language tag and gives it back in the lists' spelling, whatever its case: "ZH-hans-cn"
 * becomes "zh-Hans-CN". Its parts are looked up in order, first a language, then a script and a
 * region that may each be absent. What fits no list stays behind in the rest, so the result comes
 * out shorter than the name, and that is an error.
 */
#include "stage/core/error.h"
#include "stage/core/text.h"
#include "stage/device/device_facts.h"
#include <algorithm>

namespace stage {
namespace {

// Every entry has one space on both sides, also across the joined lines, since the lookup searches
// with them.
constexpr std::string_view languages =
    " aa ab ae af ak am an ar as av ay az ba be bg bi bm bn bo br bs ca ce ch co cr cs cu cv cy da de dv dz ee el en eo"
    " es et eu fa ff fi fil fj fo fr fy ga gd gl gn gu gv ha he hi ho hr ht hu hy hz ia id ie ig ii ik io is it iu ja"
    " jv ka kg ki kj kk kl km kn ko kok kr ks ku kv kw ky la lb lg li ln lo lt lu lv mg mh mi mk ml mn mr ms mt my na"
    " nb nd ne ng nl nn no nr nv ny oc oj om or os pa pi pl ps pt qu rm rn ro ru rw sa sc sd se sg si sk sl sm sn so"
    " sq sr ss st su sv sw ta te tg th ti tk tl tn to tr ts tt tw ty ug uk ur uz ve vi vo wa wo xh yi yo yue za zh zu ";
constexpr std::string_view scripts = " Arab Cyrl Hans Hant Latn ";
constexpr std::string_view regions =
    " AD AE AF AG AI AL AM AO AQ AR AS AT AU AW AX AZ BA BB BD BE BF BG BH BI BJ BL BM BN BO BQ BR BS BT BV BW BY BZ"
    " CA CC CD CF CG CH CI CK CL CM CN CO CR CU CV CW CX CY CZ DE DJ DK DM DO DZ EC EE EG EH ER ES ET FI FJ FK FM FO"
    " FR GA GB GD GE GF GG GH GI GL GM GN GP GQ GR GS GT GU GW GY HK HM HN HR HT HU ID IE IL IM IN IO IQ IR IS IT JE"
    " JM JO JP KE KG KH KI KM KN KP KR KW KY KZ LA LB LC LI LK LR LS LT LU LV LY MA MC MD ME MF MG MH MK ML MM MN MO"
    " MP MQ MR MS MT MU MV MW MX MY MZ NA NC NE NF NG NI NL NO NP NR NU NZ OM PA PE PF PG PH PK PL PM PN PR PS PT PW"
    " PY QA RE RO RS RU RW SA SB SC SD SE SG SH SI SJ SK SL SM SN SO SR SS ST SV SX SY SZ TC TD TF TG TH TJ TK TL TM"
    " TN TO TR TT TV TW TZ UA UG UM US UY UZ VA VC VE VG VI VN VU WF WS XK YE YT ZA ZM ZW 001 150 419 ";

} // namespace

std::string languageName(std::string_view name) {
    std::string result;
    std::string_view rest = name;
    // Takes the next part in the list's spelling, if it is there.
    const auto take = [&](std::string_view list) {
        const std::string_view part = rest.substr(0, rest.find('-'));
        // With its spaces "e" cannot match inside "en"; the place found is that of the space
        // before the entry.
        const std::size_t place = toLower(list).find(toLower(format(" {0} ", part)));
        // A part with a space in it, such as "aa ab", would match two neighbours.
        if (part.empty() || part.find(' ') != part.npos || place == list.npos) return false;
        if (!result.empty()) result += '-';
        result += list.substr(place + 1, part.size());
        // The last part has no hyphen after it, hence the limit.
        rest.remove_prefix(std::min(rest.size(), part.size() + 1));
        return true;
    };
    const bool known = take(languages);
    take(scripts);
    take(regions);
    // For "en-US-Latn" the region is taken and "Latn" is left over: 5 characters against 10.
    if (!known || result.size() != name.size()) throw ArgumentError(format("no known language: {0}", name));
    return result;
}

} // namespace stage
