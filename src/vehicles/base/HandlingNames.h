#pragma once

// Whom HANDLING.CFG can speak of. The index is the handling id: saved games and the rules for kinds of vehicle know
// these numbers, so a new vehicle takes a name that no other uses, or drives like one that exists.
inline constexpr char VehicleNames[][14] = {
    "LANDSTAL", "IDAHO",    "STINGER",  "LINERUN",  "PEREN",    "SENTINEL", "PATRIOT",  "FIRETRUK", "TRASH",
    "STRETCH",  "MANANA",   "INFERNUS", "PONY",     "MULE",     "CHEETAH",  "AMBULAN",  "FBICAR",   "MOONBEAM",
    "ESPERANT", "TAXI",     "KURUMA",   "BOBCAT",   "MRWHOOP",  "BFINJECT", "POLICE",   "ENFORCER", "SECURICA",
    "BANSHEE",  "BUS",      "RHINO",    "BARRACKS", "TRAIN",    "HELI",     "DODO",     "COACH",    "CABBIE",
    "STALLION", "RUMPO",    "RCBANDIT", "MAFIA",    "AIRTRAIN", "DEADDODO", "FLATBED",  "YANKEE",   "GOLFCART",
    "VOODOO",   "WASHING",  "CUBAN",    "ROMERO",   "PACKER",   "ADMIRAL",  "GANGBUR",  "ZEBRA",    "TOPFUN",
    "GLENDALE", "OCEANIC",  "HERMES",   "SABRE1",   "SABRETUR", "PHEONIX",  "WALTON",   "REGINA",   "COMET",
    "DELUXO",   "BURRITO",  "SPAND",    "BAGGAGE",  "KAUFMAN",  "RANCHER",  "FBIRANCH", "VIRGO",    "GREENWOO",
    "HOTRING",  "SANDKING", "BLISTAC",  "BOXVILLE", "BENSON",   "DESPERAD", "LOVEFIST", "BLOODRA",  "BLOODRB",
    "BIKE",     "MOPED",    "DIRTBIKE", "ANGEL",    "FREEWAY",  "PREDATOR", "SPEEDER",  "REEFER",   "RIO",
    "SQUALO",   "TROPIC",   "COASTGRD", "DINGHY",   "MARQUIS",  "CUPBOAT",  "SEAPLANE", "SPARROW",  "SEASPAR",
    "MAVERICK", "COASTMAV", "POLMAV",   "HUNTER",   "RCBARON",  "RCGOBLIN", "RCCOPTER",
};
