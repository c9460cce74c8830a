# Shared by the sheets. They are sourced from the top of the source tree.

# Builds what a sheet needs.
build() {
  mkdir -p build
  { cmake --preset release && cmake --build --preset release --target Pelto democity_data sheet; } >build/sheet.log ||
    { tail -n 40 build/sheet.log >&2; exit 1; }
}

# play FOLDER: plays FOLDER/script.txt; the pictures lie there afterwards.
play() {
  local work=$1 app=build/release/Pelto.app/Contents
  mkdir -p "$app/Resources" "$work/home"
  [ -e "$app/Resources/GameData" ] || ln -sfnT "$PWD/build/release/democity" "$app/Resources/GameData"
  HOME=$work/home DUNX_AUTOSHOT=1 DUNX_AUTOSHOT_OUT=$work DUNX_INPUT_SCRIPT=$work/script.txt \
    timeout 1800 "$app/MacOS/Pelto" >"$work/log" 2>&1 </dev/null || { tail -n 20 "$work/log" >&2; exit 1; }
}
