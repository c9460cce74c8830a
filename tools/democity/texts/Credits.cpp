/*
 * Fills the credits with invented text. MakeCredits reads the list of keys from front to back and
 * gives each starred key the next trade as a heading, and each plain key the next name from
 * MakeName. Headings and names are counted apart, so adding a plain key shifts the names after it
 * but no heading, and adding a starred one shifts the headings but no name. The lines come out in
 * the order of the keys.
 */
#include "texts/Credits.h"
#include "base/Problem.h"
#include <iterator>
#include <sstream>

// The end credits thank the harbour. The game knows the keys and how large each line is; a star marks its headings.
namespace democity {

// One long string, since neighbouring literals are joined without anything between them. That is
// why each piece ends with a space: without it the last key of one piece and the first of the next
// would be read as a single key. The order is that of the list and not of the numbers, so CRED358
// stands between CRED249 and CRED250. A star has to touch its key, or it would be read as a key of
// its own.
static const char *const keys =
    "*CRED001 *CRED002 CRED003 *CRED004 CRED005 *CRED006 CRED007 CRED008 *CRED025 CRED026 CRED027 CRED028 "
    "CRED029 CRED030 CRED031 CRD031A CRD031B CRD031C *CRD031D CRD031E *CRD024A CRED024 *CRED023 CRD023A "
    "CRD023B *CRED018 CRED019 *CRD018A CRD019A CRD019B *CRED020 CRED021 *CRD022A CRED022 CRD022B CRD022C "
    "*CRED032 CRED033 *CRD032A CRED034 CRED035 CRED036 CRED037 CRD037A CRD037B CRD037C *CRD041B CRED042 "
    "CRED039 CRED044 CRED040 CRD042A *CRED142 CRD142A *CRED009 CRED010 CRED011 CRED012 CRED013 CRD013A CRD013B "
    "CRD013C *CRED089 CRED090 CRED347 *CRED047 CRED048 CRED049 CRED348 *CRED050 CRED051 CRED052 CRED053 "
    "CRED054 CRED055 CRED056 CRD056A CRD056B CRD056C CRD056D CRED349 CRED350 CRED351 CRED352 CRED353 CRED354 "
    "CRED355 CRED356 CRED357 CRED359 CRED360 CRED361 CRED362 CRED363 CRED364 CRED365 CRED366 CRED367 CRED368 "
    "CRED369 CRED370 CRED371 CRED372 CRED373 *CRED256 CRED257 CRED258 *CRED057 CRED058 *CRD057A CRED059 "
    "*CRD060A CRD060B CRD060C *CRD002A *CRD001A CRD001B *CRED060 *CRED061 CRED062 *CRED063 CRED064 *CRED069 "
    "CRED070 *CRED065 CRED066 *CRED067 CRED068 *CRD071A CRD072A *CRED091 CRED094 *CRED095 CRED097 CRED098 "
    "CRD098A CRD098B CRD098C CRED099 CRED096 *CRED273 CRD092A CRED092 CRD092B *CRED073 CRED074 CRED076 CRED075 "
    "CRED077 CRED078 CRED081 CRED082 CRED079 CRED080 CRED083 CRED084 CRD084A CRD084B CRD084C *CRD084D CRD084E "
    "*CRED085 CRED086 CRD086A *CRED087 CRED088 CRD088A CRD088B CRD088C CRD088D CRD088E CRD088F CRD088G "
    "*CRED107 CRED108 CRED109 CRED110 CRD110A *CRED111 CRED112 CRED113 CRED114 CRED115 CRED116 CRED117 CRED118 "
    "CRED119 CRED120 CRED121 CRED122 CRED123 CRED124 CRED125 CRED126 CRED127 CRED128 CRED129 *CRD111A CRED130 "
    "CRED131 CRED132 CRED133 CRED134 CRD134A CRD134B CRD134C CRD134D CRD134E CRD134F CRD134G CRD134H CRD134I "
    "*CRED135 CRD136A CRD137A *CRED138 CRD138B CRED139 *CRED140 CRD140A CRD140B CRD140C CRD140D CRD140E "
    "CRD140F CRD140G CRD140H CRD140I CRD140J CRD140K CRD140L *CRED259 CRED260 CRED261 CRED262 CRED263 CRED264 "
    "CRED265 CRED266 *CRED141 CRD141A CRD141B CRED143 CRED144 *CRED145 CRED146 CRED147 CRED148 CRED149 CRED150 "
    "CRED151 CRED152 CRED153 CRED154 CRED155 CRED156 CRED157 CRED158 CRED159 CRED160 CRED161 CRED162 CRED163 "
    "CRED164 CRED165 CRED166 CRED167 CRED168 CRED169 CRED170 CRED171 CRED172 *CRED217 *CRED218 CRD218A "
    "*CRED219 CRED220 *CRED221 CRED222 *CRED223 CRED224 *CRED227 CRED228 *CRED229 CRD229A CRD229B *CRED274 "
    "CRED275 CRED276 CRED277 *CRED278 CRED279 CRED280 CRED281 *CRED282 CRED283 CRED284 CRED285 CRED286 "
    "*CRED287 CRED288 CRED289 CRED290 *CRED291 CRED292 *CRED293 CRED294 CRED295 CRED296 *CRED297 CRED298 "
    "CRED299 CRED300 CRED301 CRED302 CRED303 CRED304 CRED305 CRED306 CRED307 CRED308 *CRED309 CRED310 *CRED314 "
    "*CRED315 *CRED316 CRED317 CRED318 CRED319 CRED320 CRED321 CRED322 CRED323 CRED324 CRED325 CRED326 CRED327 "
    "CRED328 *CRED329 CRED330 CRED331 CRED332 *CRED333 CRED334 CRED335 CRED336 CRED337 CRED338 CRED339 CRED340 "
    "CRED341 CRED342 CRD344A CRED344 CRED345 CRD345A CRED346 *CRED267 CRED268 *CRED269 CRED270 CRED271 CRED272 "
    "*CRED230 CRED231 CRED232 CRED233 CRED234 CRED235 CRED236 CRED237 CRED238 CRED239 CRED240 CRED241 CRED242 "
    "CRED243 CRED244 CRED245 CRED246 CRED247 CRED248 CRED249 CRED358 CRED250 CRED251 CRED252 CRD251A CRD252A "
    "CRED253 CRED254 CRED374 CRED375 CRED376 CRED377 CRED378 CRED379 CRED380 CRED381 ";

// clang-format off
static const struct {
    // Rows are handed out by position, so a new row in the middle moves the trades below it to
    // other headings. Some pairs are jokes and not translations word for word: "Objets trouvés" is
    // the usual French for lost property, which is why "Found property" becomes "Objets perdus".
    const char *english, *french;
} trades[] = {
    { "Pelto Bay", "Baie de Pelto" },
    { "Harbour master", "Capitaine du port" },
    { "Pilots", "Pilotes" },
    { "Lighthouse keepers", "Gardiens de phare" },
    { "Oil for the lamps", "Huile des lampes" },
    { "Fog-horn", "Corne de brume" },
    { "Deputy fog-horn", "Seconde corne de brume" },
    { "Tides", "Marées" },
    { "High water", "Pleine mer" },
    { "Low water", "Basse mer" },
    { "Knots", "Noeuds" },
    { "Sailmakers", "Voiliers" },
    { "Net menders", "Ramendeurs" },
    { "Rope walk", "Corderie" },
    { "Caulkers", "Calfats" },
    { "Tar and feathers", "Goudron et plumes" },
    { "Barnacles", "Balanes" },
    { "Shipwrights", "Charpentiers de marine" },
    { "Ship's cats", "Chats du bord" },
    { "Herring", "Harengs" },
    { "Herring wranglers", "Dresseurs de harengs" },
    { "Ice", "Glace" },
    { "Fish suppers", "Poisson-frites" },
    { "Vinegar", "Vinaigre" },
    { "Market stalls", "Étals du marché" },
    { "Marrows", "Courges" },
    { "Brass band", "Fanfare" },
    { "Triangle", "Triangle" },
    { "Dockers", "Dockers" },
    { "Cranes", "Grues" },
    { "Things dropped by cranes", "Objets lâchés par les grues" },
    { "Customs", "Douane" },
    { "Old customs", "Vieilles coutumes" },
    { "Post", "Poste" },
    { "Lighthouses by post", "Phares par correspondance" },
    { "Taxis", "Taxis" },
    { "Wrong turnings", "Mauvais virages" },
    { "Paint", "Peinture" },
    { "More paint", "Encore de la peinture" },
    { "Buses", "Autocars" },
    { "The last bus", "Le dernier autocar" },
    { "Police", "Police" },
    { "Pensions", "Retraites" },
    { "Fire brigade", "Pompiers" },
    { "Cats in trees", "Chats dans les arbres" },
    { "Ambulance", "Ambulance" },
    { "Sticking plaster", "Sparadrap" },
    { "Town hall", "Mairie" },
    { "Ribbon cutting", "Coupeurs de ruban" },
    { "Scissors", "Ciseaux" },
    { "Bells", "Cloches" },
    { "Clock winder", "Remonteur d'horloge" },
    { "Statues", "Statues" },
    { "Pigeons", "Pigeons" },
    { "Gulls", "Mouettes" },
    { "Weavers", "Tisserands" },
    { "Airfield", "Aérodrome" },
    { "Windsock", "Manche à air" },
    { "Beach patrol", "Surveillance de la plage" },
    { "Sand", "Sable" },
    { "Towels", "Serviettes" },
    { "Boathouse", "Hangar à bateaux" },
    { "Left luggage", "Consigne" },
    { "Lost property", "Objets trouvés" },
    { "Found property", "Objets perdus" },
    { "Bad weather", "Mauvais temps" },
    { "Good weather", "Beau temps" },
    { "Umbrellas", "Parapluies" },
    { "Night watch", "Veilleurs de nuit" },
    { "Tea", "Thé" },
    { "Biscuits", "Biscuits" },
    { "Also present", "Étaient aussi présents" },
};
// clang-format on

// Nobody who is or was: names of things on a quay, put together.
static std::string MakeName(size_t number) {
    // 24 first names here and 29 last names below. The two counts share no factor, and MakeName
    // relies on that to get many pairs out of short lists.
    static const char *const first[] = { "Alba",  "Bram", "Cora", "Dunstan", "Edda", "Fenn",  "Greta", "Hob",
                                         "Isla",  "Jory", "Kit",  "Lowen",   "Marn", "Nessa", "Odo",   "Pip",
                                         "Quill", "Runa", "Sib",  "Tamsin",  "Ulf",  "Vesna", "Wick",  "Yarrow" };
    static const char *const last[] = { "Ballast", "Bilge",  "Bollard",  "Bowline",  "Capstan", "Cleat",
                                        "Cobble",  "Drift",  "Fathom",   "Fender",   "Gannet",  "Halyard",
                                        "Hawser",  "Keel",   "Lantern",  "Limpet",   "Mizzen",  "Oakum",
                                        "Pennant", "Rudder", "Samphire", "Shingle",  "Skerry",  "Spindle",
                                        "Tackle",  "Thwart", "Tiller",   "Windlass", "Wherry" };
    // The first name moves on by one and the last name by seven, so neighbours in the credits
    // don't follow the alphabet together: 0 is Alba Ballast, 1 is Bram Drift, and 24 comes back to
    // Alba but with Spindle, as 168 % 29 is 23. A pair returns only after 24 * 29 = 696 names,
    // more than the list of keys needs. A list whose length is a multiple of seven would use only
    // a part of its last names.
    return std::string(first[number % std::size(first)]) + " " + last[number * 7 % std::size(last)];
}

// The list begins with CRED001 as "Pelto Bay", CRED002 as "Harbour master", CRED003 as Alba
// Ballast, CRED004 as "Pilots" and CRED005 as Bram Drift.
std::vector<CreditLine> MakeCredits() {
    std::vector<CreditLine> lines;
    std::istringstream stream(keys);
    size_t headings = 0, names = 0;
    // Reading with >> skips the spaces and yields no empty key, so key[0] can be looked at without
    // a test, and the space at the end of the list adds no line.
    for(std::string key; stream >> key;)
        if(key[0] == '*') {
            // Has to come before trades is indexed. There are 72 starred keys and 72 trades, so
            // one more star needs one more trade. Trades left over would go unnoticed, as nothing
            // compares the counts at the end.
            Require(headings < std::size(trades), "the credits have more headings than trades");
            // The star is only a mark in the list and is cut off here; *CRED001 goes out as
            // CRED001.
            lines.push_back({ key.substr(1), trades[headings].english, trades[headings].french });
            headings++;
        } else {
            // A name is the same in both languages, so it is made once and stored twice.
            const std::string name = MakeName(names++);
            lines.push_back({ key, name, name });
        }
    return lines;
}

} // namespace democity
