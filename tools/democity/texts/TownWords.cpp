#include "texts/Words.h"

namespace democity {

// clang-format off
static const Words words[] = {
    // ---- help while aiming
    { "HELP15", "Hold ~h~~k~~PED_LOCK_TARGET~~w~ to aim at somebody.",
      "Maintenez ~h~~k~~PED_LOCK_TARGET~~w~ pour viser quelqu'un." },
    { "GUN_2A", "Hold ~h~~k~~PED_LOCK_TARGET~~w~ to aim, then press ~h~~k~~PED_FIREWEAPON~~w~ to fire.",
      "Maintenez ~h~~k~~PED_LOCK_TARGET~~w~ pour viser, puis ~h~~k~~PED_FIREWEAPON~~w~ pour tirer." },
    { "GUN_2C", "While you aim, ~h~~k~~PED_CYCLE_TARGET_LEFT~~w~ and ~h~~k~~PED_CYCLE_TARGET_RIGHT~~w~ change the target.",
      "En visant, ~h~~k~~PED_CYCLE_TARGET_LEFT~~w~ et ~h~~k~~PED_CYCLE_TARGET_RIGHT~~w~ changent de cible." },
    { "GUN_2D", "Let go of ~h~~k~~PED_LOCK_TARGET~~w~ to stop aiming.",
      "Relâchez ~h~~k~~PED_LOCK_TARGET~~w~ pour ne plus viser." },

    // ---- buying
    { "PRSALE", "For sale: $~1~. Press ~h~~k~~PED_ANSWER_PHONE~~w~ to buy.",
      "À vendre : ~1~ $. Appuyez sur ~h~~k~~PED_ANSWER_PHONE~~w~ pour acheter." },
    { "PRLOCK", "This house is locked.", "Cette maison est fermée à clé." },
    { "PRBUY", "YOURS!", "À VOUS !" },

    // ---- places of the town
    { "FRENZY", "Two minutes! The number on the right says how many are left. Only the weapon in your hand counts.",
      "Deux minutes ! Le chiffre de droite dit combien il en reste. Seule l'arme en main compte." },
    { "TOYCAR", "A toy with a temper. ~h~~k~~VEHICLE_FIREWEAPON~~w~ sets it off.",
      "Un jouet au sale caractère. ~h~~k~~VEHICLE_FIREWEAPON~~w~ le fait exploser." },

    // ---- what the board at the ferry says
    { "EVENT0", "Welcome to the harbour * Ferry to the island every hour",
      "Bienvenue au port * Bac pour l'ile toutes les heures" },
    { "EVENT1", "Tonight: regatta of the old boats, first start at 7", "Ce soir : regate des vieux bateaux, depart a 7 h" },
    { "EVENT2", "Tonight: brass band in the park", "Ce soir : fanfare dans le parc" },
    { "EVENT3", "Tonight: fireworks over the bay", "Ce soir : feu d'artifice sur la baie" },

    // ---- the legend of the map, by the number of its sign
    { "LG_00", "Target", "Cible" },
    { "LG_03", "North", "Nord" },
    { "LG_04", "Orla Quill", "Orla Quill" },
    { "LG_05", "Captain Oakum", "Capitaine Oakum" },
    { "LG_06", "Tib Spannock", "Tib Spannock" },
    { "LG_07", "Ines Farrow", "Ines Farrow" },
    { "LG_08", "Sergeant Pell", "Sergent Pell" },
    { "LG_09", "Alderman Vane", "Échevin Vane" },
    { "LG_10", "Ned Tallow", "Ned Tallow" },
    { "LG_11", "Motorbikes", "Motos" },
    { "LG_12", "Boathouse", "Hangar à bateaux" },
    { "LG_13", "Bumper Sunday", "Dimanche tamponneur" },
    { "LG_14", "The Kites", "Les Cerfs-volants" },
    { "LG_15", "Photographs", "Photos" },
    { "LG_16", "Gun shop", "Armurerie" },
    { "LG_17", "The Gulls", "Les Mouettes" },
    { "LG_18", "Tool shop", "Quincaillerie" },
    { "LG_19", "Sleep and save", "Dormir et sauvegarder" },
    { "LG_20", "Auction", "Vente aux enchères" },
    { "LG_21", "Ice cream", "Glaces" },
    { "LG_22", "Cab rank", "Station de taxis" },
    { "LG_23", "Fish bar", "Bar à poissons" },
    { "LG_24", "Town hall", "Mairie" },
    { "LG_25", "Property", "Propriété" },
    { "LG_26", "Export yard", "Cour d'exportation" },
    { "LG_27", "Spray shop", "Peinture" },
    { "LG_28", "Clothes", "Vêtements" },
    { "LG_29", "Race", "Course" },
    { "LG_30", "Telephone", "Téléphone" },
    { "LG_40", "Your mark", "Votre repère" },
    { "LG_31", "Radio station", "Station de radio" },
    { "LG_32", "Radio station", "Station de radio" },
    { "LG_33", "Radio station", "Station de radio" },
    { "LG_34", "Radio station", "Station de radio" },
    { "LG_35", "Radio station", "Station de radio" },
    { "LG_36", "Radio station", "Station de radio" },
    { "LG_37", "Radio station", "Station de radio" },
    { "LG_38", "Radio station", "Station de radio" },
    { "LG_39", "Radio station", "Station de radio" },

    // ---- files that are gone
    { "CDERROR", "The game's files cannot be read.", "Les fichiers du jeu sont illisibles." },
    { "OPENCD", "The game's files cannot be opened.", "Les fichiers du jeu ne s'ouvrent pas." },
    { "WRONGCD", "These are not the game's files.", "Ce ne sont pas les fichiers du jeu." },
    { "NOCD", "The game's files are gone.", "Les fichiers du jeu ont disparu." },

    // ---- other
    { "GOODBOY", "Good citizen bonus! $50", "Prime de bon citoyen ! 50 $" },
    { "IND_ZON", "Pelto Bay", "Baie de Pelto" },
    { "YARB_C", "Pelto Bay", "Baie de Pelto" },
    { "COM_ZON", "Lighthouse Island", "Île du Phare" },
};
// clang-format on

std::span<const Words> TownWords() { return words; }

} // namespace democity
