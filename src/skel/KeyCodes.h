#pragma once

// Keys as bindings and settings files name them: letters, digits and signs by their character code (letters as
// capitals), the others by these.
enum RsKeyCodes {
    rsESC = 1000,
    rsF1 = 1001, // to rsF1 + 11
    rsF12 = 1012,
    rsINS,
    rsDEL,
    rsHOME,
    rsEND,
    rsPGUP,
    rsPGDN,
    rsUP,
    rsDOWN,
    rsLEFT,
    rsRIGHT,
    rsDIVIDE, // of the keypad, as all up to rsPADENTER but Num Lock
    rsTIMES,
    rsPLUS,
    rsMINUS,
    rsPADDEL,
    rsPADEND, // 1
    rsPADDOWN,
    rsPADPGDN,
    rsPADLEFT,
    rsPAD5,
    rsNUMLOCK,
    rsPADRIGHT, // 6
    rsPADHOME,
    rsPADUP,
    rsPADPGUP,
    rsPADINS, // 0
    rsPADENTER,
    rsSCROLL,
    rsPAUSE,
    rsBACKSP,
    rsTAB,
    rsCAPSLK,
    rsENTER,
    rsLSHIFT,
    rsRSHIFT,
    rsSHIFT,
    rsLCTRL,
    rsRCTRL,
    rsLALT,
    rsRALT,
    rsLWIN,
    rsRWIN,
    rsAPPS,
    rsNULL // no key
};
static_assert(rsNULL == 1056, "settings files hold the numbers");
