# Shared by the sheets, which source it from the top of the source tree and have said where "out" is. Builds what they
# need, and gives them a folder to "work" in.

# play FOLDER: plays FOLDER/script.txt; the pictures lie there afterwards.
play() {
  local work=$1 app=build/release/Pelto.app/Contents
  mkdir -p "$app/Resources" "$work/home"
  [ -e "$app/Resources/GameData" ] || ln -sfnT "$PWD/build/release/democity" "$app/Resources/GameData"
  HOME=$work/home DUNX_AUTOSHOT=1 DUNX_AUTOSHOT_OUT=$work DUNX_INPUT_SCRIPT=$work/script.txt \
    timeout 1800 "$app/MacOS/Pelto" >"$work/log" 2>&1 </dev/null || { tail -n 20 "$work/log" >&2; exit 1; }
}

# lay_out COLUMNS: puts the "pictures", each LABEL=FILE, on the sheet.
lay_out() {
  build/release/bin/sheet "$out" "$1" "${pictures[@]}"
  echo "$out"
}

mkdir -p build
{ cmake --preset release && cmake --build --preset release --target Pelto democity_data sheet; } >build/sheet.log ||
  { tail -n 40 build/sheet.log >&2; exit 1; }
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
pictures=()
