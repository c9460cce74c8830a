#pragma once

#include "control/script/Operands.h"

#include <tuple>
#include <type_traits>

// How to write a mission command: as one function in the file of its theme in commands/, under its name in
// ScriptCommands.inc. That is all; a command whose function exists is built.
//
//     COMMAND(void, SET_CHAR_HEADING, CPed &ped, float degrees) {
//         ped.SetHeading(DegToRad(degrees));
//     }
//
// The parameters are the operands, in the order of the instruction; Operands.h has their types. The result goes into
// the variables behind them. The compiler holds both against the row of the command.
//
// When an operand names nothing that there is (a dead handle, a place off the map), this is reported, the function is
// not called, and the script is answered 0, -1 or no.
//
//     void                        nothing                 bool            the answer of a condition
//     int32_t, float, CVector     numbers                 CPed *, ...     the handle of an entity, -1 for null
//     Ints<N>, Floats<N>          several                 Handle          any other handle
//     std::optional               without a value, the variables stay as they are
//     eScriptResult               SCRIPT_YIELD ends the thread's turn
#define COMMAND(Result, name, ...)                                                                                     \
    static Result name(__VA_ARGS__);                                                                                   \
    eScriptResult ScriptFunctions::name(CRunningScript &script) {                                                      \
        using Call = ScriptCall<decltype(::name)>;                                                                     \
        static_assert(Call::FitsRow(ScriptRows::name), "the row has other operands");                                  \
        return Call::Run(script, ::name, ScriptRows::name);                                                            \
    }                                                                                                                  \
    static Result name(__VA_ARGS__)

namespace ScriptFunctions {
#define ROW(number, name, operands) eScriptResult name(CRunningScript &script);
#include "control/script/ScriptCommands.inc"
#undef ROW
} // namespace ScriptFunctions

namespace ScriptRows {
#define ROW(number, name, operands) inline constexpr const char *name = operands;
#include "control/script/ScriptCommands.inc"
#undef ROW
} // namespace ScriptRows

template <class Function>
struct ScriptCall;

template <class Result, class... Parameters>
struct ScriptCall<Result(Parameters...)> {
    static constexpr bool IS_CONDITION = std::is_same_v<Result, bool>;
    static constexpr bool IS_SILENT = std::is_void_v<Result> || std::is_same_v<Result, eScriptResult>;

    static constexpr bool FitsRow(std::string_view row) {
        const auto take = [&row](std::string_view kinds) {
            const bool fits = row.starts_with(kinds);
            row.remove_prefix(fits ? kinds.size() : 0);
            return fits;
        };
        bool fits = (take(ScriptOperand<Parameters>::KINDS) && ...);
        if constexpr(IS_CONDITION)
            fits = fits && take("?");
        else if constexpr(!IS_SILENT)
            fits = fits && take(">") && take(ScriptAnswer<Result>::KINDS);
        return fits && row.empty();
    }

    static eScriptResult Run(CRunningScript &script, Result (*function)(Parameters...), const char *row) {
        // Braces, so that the operands are taken from left to right.
        std::tuple<ScriptOperand<Parameters>...> operands{ ScriptOperand<Parameters>(script)... };
        return std::apply(
            [&](const auto &...operand) {
                if(!(operand.IsGood() && ...))
                    return script.AnswerNothing(row);
                if constexpr(std::is_same_v<Result, eScriptResult>)
                    return function(operand.Get()...);
                else if constexpr(IS_SILENT)
                    function(operand.Get()...);
                else if constexpr(IS_CONDITION)
                    script.UpdateCompareFlag(function(operand.Get()...));
                else
                    ScriptAnswer<Result>::Store(script, function(operand.Get()...));
                return SCRIPT_CONTINUE;
            },
            operands);
    }
};
