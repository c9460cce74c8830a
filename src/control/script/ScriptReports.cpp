// What scripts do wrong. It is told once for each place in a script, then only counted.
#include "control/script/Script.h"
#include "core/debug/Debug.h"

#include <bitset>
#include <span>

// What a fault adds to the faults of its thread; each command takes one off. So a mission that now and then asks for
// somebody who is gone lives on, and a thread that does little else ends.
static const uint16_t FAULT_OF_COMMAND = 2;
static const uint16_t FAULT_UNREADABLE = 64; // operands and commands that do not exist

static std::bitset<SIZE_SCRIPT_SPACE> placesReported;

namespace {

// Commands are known in reports by their hundred, questions about places by whom they ask for. These names are older
// than the files of today: whoever compares reports finds the same fault under the same name.
struct Origin {
    int first, last; // command numbers
    const char *file;
    const char *function;
};

const Origin families[] = {
    { 227, 232, "src/control/Script5", "LocatePlayerCommand" },
    { 233, 235, "src/control/Script5", "LocatePlayerCharCommand" },
    { 236, 241, "src/control/Script5", "LocateCharCommand" },
    { 242, 244, "src/control/Script5", "LocateCharCharCommand" },
    { 245, 250, "src/control/Script5", "LocatePlayerCommand" },
    { 251, 253, "src/control/Script5", "LocatePlayerCharCommand" },
    { 254, 259, "src/control/Script5", "LocateCharCommand" },
    { 260, 262, "src/control/Script5", "LocateCharCharCommand" },
    { 407, 416, "src/control/Script5", "PlayerInAreaCheckCommand" },
    { 417, 426, "src/control/Script5", "CharInAreaCheckCommand" },
    { 427, 428, "src/control/Script5", "CarInAreaCheckCommand" },
    { 429, 432, "src/control/Script5", "LocateCarCommand" },
    { 508, 513, "src/control/Script5", "LocatePlayerCarCommand" },
    { 514, 519, "src/control/Script5", "LocateCharCarCommand" },
    { 685, 696, "src/control/Script5", "PlayerInAngledAreaCheckCommand" },
    { 1137, 1142, "src/control/Script5", "LocateCharObjectCommand" },
    { 1253, 1254, "src/control/Script5", "LocateObjectCommand" },
    { 1257, 1258, "src/control/Script5", "ObjectInAreaCheckCommand" },
};

const Origin hundreds[] = {
    { 0, 99, "src/control/Script", "ProcessCommands0To99" },
    { 100, 199, "src/control/Script", "ProcessCommands100To199" },
    { 200, 299, "src/control/Script", "ProcessCommands200To299" },
    { 300, 399, "src/control/Script2", "ProcessCommands300To399" },
    { 400, 499, "src/control/Script2", "ProcessCommands400To499" },
    { 500, 599, "src/control/Script3", "ProcessCommands500To599" },
    { 600, 699, "src/control/Script3", "ProcessCommands600To699" },
    { 700, 799, "src/control/Script3", "ProcessCommands700To799" },
    { 800, 899, "src/control/Script4", "ProcessCommands800To899" },
    { 900, 999, "src/control/Script4", "ProcessCommands900To999" },
    { 1000, 1099, "src/control/Script6", "ProcessCommands1000To1099" },
    { 1100, 1199, "src/control/Script6", "ProcessCommands1100To1199" },
    { 1200, 1299, "src/control/Script7", "ProcessCommands1200To1299" },
    { 1300, 1399, "src/control/Script7", "ProcessCommands1300To1399" },
    { 1400, 1499, "src/control/Script8", "ProcessCommands1400To1499" },
};
const Origin machine = { 0, 0, "src/control/Script", "ProcessOneCommand" };

const Origin &FindOrigin(int command) {
    for(const std::span<const Origin> origins :
        { std::span<const Origin>(families), std::span<const Origin>(hundreds) })
        for(const Origin &origin : origins)
            if(command >= origin.first && command <= origin.last)
                return origin;
    return machine;
}

} // namespace

int CTheScripts::GetCommandAtHand() { return Read<uint16_t>(CommandStart) & ~SCRIPT_NOT; }

void CRunningScript::Report(const char *expression, const char *function, int line) {
    m_nFaults += FAULT_OF_COMMAND;
    CTheScripts::CommandsFailed++;
    const uint32_t place = CTheScripts::CommandStart;
    if(place >= placesReported.size() || placesReported[place])
        return;
    placesReported[place] = true;
    kx7_debug("[DBG]: script %s at %u: %s\n", m_abScriptName.text, place, DescribeCommand(place).c_str());
    const Origin &origin = function ? machine : FindOrigin(CTheScripts::GetCommandAtHand());
    kx7_assert(expression, origin.file, line, function ? function : origin.function);
}

bool CRunningScript::Check(bool held, const char *expression, int line) {
    if(!held)
        Report(expression, nullptr, line);
    return held;
}

void CRunningScript::ReportUnreadable(const char *function) {
    m_nFaults += FAULT_UNREADABLE;
    Report("0", function);
}

void CTheScripts::ForgetReports(uint32_t start) {
    for(uint32_t place = start; place < placesReported.size(); place++)
        placesReported[place] = false;
}
