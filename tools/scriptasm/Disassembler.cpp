#include "ScriptFile.h"
#include "ScriptText.h"

#include "control/script/ScriptCommands.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <set>

namespace {

std::string Format(const char *format, auto... values) {
    char text[64];
    snprintf(text, sizeof(text), format, values...);
    return text;
}

class Disassembler {
public:
    Disassembler(const std::vector<uint8_t> &script, std::string &errors) : m_script(script), m_errors(errors) {}

    std::string Run() {
        const size_t objects = Get32(SEGMENT_END), missions = Get32(objects + SEGMENT_END),
                     code = Get32(missions + SEGMENT_END);
        const size_t numObjects = Get16(objects + OBJECT_COUNT), numMissions = Get16(missions + MISSION_COUNT);
        const bool isScript = objects >= FIRST_GLOBAL && objects % 4 == 0 && numObjects > 0 &&
                              missions == objects + OBJECT_NAMES + numObjects * SCRIPT_NAME_LENGTH &&
                              code == missions + MISSION_PLACES + numMissions * 4 && code <= m_script.size();
        if(!isScript) {
            m_errors += "this is no mission script: its three parts do not follow each other\n";
            return "";
        }

        m_text += "plain\n"; // whatever it was written with
        WriteGlobals(objects);
        for(size_t i = 1; i < numObjects; i++)
            m_text += "object " + GetText(objects + OBJECT_NAMES + i * SCRIPT_NAME_LENGTH, SCRIPT_NAME_LENGTH) + "\n";
        if(const uint32_t numExclusive = Get16(missions + EXCLUSIVE_COUNT))
            m_text += "exclusive " + std::to_string(numExclusive) + "\n";

        size_t start = code;
        for(size_t i = 0; i <= numMissions; i++) {
            const size_t end = i < numMissions ? Get32(missions + MISSION_PLACES + i * 4) : m_script.size();
            if(end < start || end > m_script.size()) {
                m_errors += "mission " + std::to_string(i) + " does not begin behind the one before\n";
                return "";
            }
            m_sections.push_back({ start, end });
            start = end;
        }
        for(size_t i = 0; i < m_sections.size(); i++)
            FindLabels(i);
        for(size_t i = 0; i < m_sections.size(); i++) {
            if(i > 0)
                m_text += "\nmission\n";
            WriteCode(i);
        }
        WriteDifferences();
        return m_text;
    }

private:
    struct Section {
        size_t start, end;
    };
    struct Instruction {
        size_t size = 0; // 0: not an instruction that the assembler would write
        std::string text;
        int64_t target = -1; // place in the file that it names, if any
    };

    uint32_t Get8(size_t pos) const { return pos < m_script.size() ? m_script[pos] : 0; }
    uint32_t Get16(size_t pos) const { return Get8(pos) | Get8(pos + 1) << 8; }
    uint32_t Get32(size_t pos) const { return Get16(pos) | Get16(pos + 2) << 16; }

    // Stops at the first zero.
    std::string GetText(size_t pos, size_t length) const {
        std::string text;
        for(size_t i = 0; i < length && Get8(pos + i); i++)
            text += static_cast<char>(Get8(pos + i));
        return text;
    }

    void WriteGlobals(size_t end) {
        for(size_t pos = FIRST_GLOBAL; pos < end;) {
            size_t next = pos + 4;
            m_text += "global g" + std::to_string(pos);
            if(Get32(pos))
                m_text += " = " + std::to_string(static_cast<int32_t>(Get32(pos)));
            else {
                while(next < end && Get32(next) == 0)
                    next += 4;
                if(next > pos + 4)
                    m_text += "[" + std::to_string((next - pos) / 4) + "]";
            }
            m_text += "\n";
            pos = next;
        }
    }

    void FindLabels(size_t section) {
        for(size_t pos = m_sections[section].start; pos < m_sections[section].end;) {
            const Instruction instruction = Decode(pos, section);
            m_starts.insert(pos);
            if(instruction.target >= 0)
                m_targets.insert(static_cast<size_t>(instruction.target));
            pos += std::max<size_t>(instruction.size, 1);
        }
    }

    bool IsLabel(int64_t pos) const {
        return pos >= 0 && m_starts.count(static_cast<size_t>(pos)) && m_targets.count(static_cast<size_t>(pos));
    }
    static std::string LabelName(int64_t pos) { return "at_" + std::to_string(pos); }

    void WriteCode(size_t section) {
        std::string bytes; // that are no instructions; several share a line
        for(size_t pos = m_sections[section].start; pos < m_sections[section].end;) {
            const Instruction instruction = Decode(pos, section);
            if(!bytes.empty() && (instruction.size > 0 || IsLabel(static_cast<int64_t>(pos)))) {
                m_text += "    bytes" + bytes + "\n";
                bytes.clear();
            }
            if(IsLabel(static_cast<int64_t>(pos)))
                m_text += LabelName(static_cast<int64_t>(pos)) + ":\n";
            if(instruction.size > 0)
                m_text += "    " + instruction.text + "\n";
            else
                bytes += Format(" %02X", Get8(pos));
            pos += std::max<size_t>(instruction.size, 1);
        }
        if(!bytes.empty())
            m_text += "    bytes" + bytes + "\n";
    }

    Instruction Decode(size_t start, size_t section) const {
        const uint32_t number = Get16(start);
        const ScriptCommand *command = FindScriptCommand(static_cast<int>(number & ~SCRIPT_NOT));
        if(!command)
            return {};
        Instruction instruction;
        instruction.text = (number & SCRIPT_NOT ? "not " : "") + std::string(command->name);
        size_t pos = start + 2;
        bool isOutput = false;
        for(const char *kind = command->operands; *kind; kind++) {
            if(*kind == '>' || *kind == '?') {
                isOutput = true;
                continue;
            }
            const bool isList = *kind == '*';
            while(!isList || Get8(pos) != ARGUMENT_END) {
                const size_t size = DecodeOperand(pos, isList ? 'v' : *kind, isOutput, section, instruction);
                if(size == 0)
                    return {};
                pos += size;
                if(!isList)
                    break;
            }
            pos += isList;
        }
        if(pos > m_sections[section].end)
            return {};
        instruction.size = pos - start;
        return instruction;
    }

    // Adds the operand's text and answers its size; 0 when the assembler would not write it so.
    size_t DecodeOperand(size_t pos, char kind, bool isOutput, size_t section, Instruction &instruction) const {
        std::string &text = instruction.text += " ";
        if(kind == 'k') {
            text += FormatKey(pos);
            return SCRIPT_KEY_LENGTH;
        }
        const uint32_t type = Get8(pos++);
        const bool mustBeVariable = isOutput || kind == 'G' || kind == 'L';
        if(type == ARGUMENT_GLOBALVAR || type == ARGUMENT_LOCALVAR) {
            const bool isGlobal = type == ARGUMENT_GLOBALVAR;
            const uint32_t index = Get16(pos);
            const bool exists = isGlobal ? index >= FIRST_GLOBAL && index < Get32(SEGMENT_END)
                                         : index < NUM_LOCAL_VARS + NUM_SCRIPT_TIMERS;
            if(!exists || (kind == 'G' && !isGlobal) || (kind == 'L' && isGlobal))
                return 0;
            text += (isGlobal ? "$" : "@") + std::to_string(index);
            return 3;
        }
        if(mustBeVariable)
            return 0;
        switch(type) {
        case ARGUMENT_INT32: {
            const int32_t value = static_cast<int32_t>(Get32(pos));
            const int64_t target = kind == 'j' ? FindTarget(value, section) : -1;
            instruction.target = std::max(instruction.target, target);
            const bool isSmall = value == static_cast<int16_t>(value) || kind == 'f';
            text += IsLabel(target) ? LabelName(target) : std::to_string(value) + (isSmall ? ":32" : "");
            return 5;
        }
        case ARGUMENT_INT16: {
            const int16_t value = static_cast<int16_t>(Get16(pos));
            text += std::to_string(value) + (value == static_cast<int8_t>(value) || kind == 'f' ? ":16" : "");
            return 3;
        }
        case ARGUMENT_INT8:
            text += std::to_string(static_cast<int8_t>(Get8(pos))) + (kind == 'f' ? ":8" : "");
            return 2;
        case ARGUMENT_FLOAT: text += FormatFloat(Get32(pos), kind); return 5;
        default: return 0;
        }
    }

    // Absolute in the main part, negative and counted from its beginning in a mission.
    int64_t FindTarget(int32_t value, size_t section) const {
        const int64_t pos = value < 0 && section > 0 ? static_cast<int64_t>(m_sections[section].start) - value : value;
        const Section &home = m_sections[value < 0 ? section : 0];
        return pos >= static_cast<int64_t>(home.start) && pos < static_cast<int64_t>(home.end) ? pos : -1;
    }

    std::string FormatKey(size_t pos) const {
        const std::string text = GetText(pos, SCRIPT_KEY_LENGTH);
        bool isPlain = !text.empty();
        for(size_t i = 0; i < SCRIPT_KEY_LENGTH; i++)
            isPlain = isPlain && (i < text.size() ? isalnum(static_cast<unsigned char>(text[i])) || text[i] == '_'
                                                  : !Get8(pos + i));
        if(isPlain)
            return text;
        std::string quoted;
        for(size_t i = 0; i < SCRIPT_KEY_LENGTH; i++)
            quoted += Format("\\x%02X", Get8(pos + i));
        return "\"" + quoted + "\"";
    }

    static std::string FormatFloat(uint32_t bits, char kind) {
        float value;
        memcpy(&value, &bits, sizeof(value));
        if(!std::isfinite(value) || (kind != 'f' && kind != 'v'))
            return Format("float:%08X", bits);
        char text[64];
        const auto [end, error] = std::to_chars(text, text + sizeof(text), value);
        std::string shortest(text, end);
        return shortest.find_first_of(".e") == std::string::npos ? shortest + ".0" : shortest;
    }

    // Bytes that the language has no words for, such as those that no game reads.
    void WriteDifferences() {
        const std::vector<uint8_t> again = AssembleScript({ { "the text of this script", m_text } }, m_errors);
        if(again.size() != m_script.size()) {
            m_errors += "its text gives a script of another size\n";
            return;
        }
        for(size_t pos = 0; pos < again.size(); pos++) {
            if(again[pos] == m_script[pos])
                continue;
            m_text += "patch " + std::to_string(pos);
            for(; pos < again.size() && again[pos] != m_script[pos]; pos++)
                m_text += Format(" %02X", m_script[pos]);
            m_text += "\n";
        }
    }

    const std::vector<uint8_t> &m_script;
    std::string &m_errors;
    std::string m_text;
    std::vector<Section> m_sections;
    std::set<size_t> m_starts, m_targets;
};

} // namespace

std::string DisassembleScript(const std::vector<uint8_t> &script, std::string &errors) {
    return Disassembler(script, errors).Run();
}
