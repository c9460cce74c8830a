#pragma once

#include "Peek.h"

#include "extras/pictures/Stage.h"
#include "fakerw/Rp.h"

#include <functional>
#include <optional>

// Takes pictures of models with the engine's own device, but without a window.
class Studio {
public:
    static constexpr float VIEW = CStage::VIEW;

    Studio(int width, int height); // pixels of one picture
    ~Studio();
    Studio(const Studio &) = delete;
    Studio &operator=(const Studio &) = delete;

    // Looks from a point at another one, and puts what `draw` draws into the sheet with a label.
    void Take(const RwV3d &eye, const RwV3d &target, const std::string &label, const std::function<void()> &draw,
              Picture &sheet, int left, int top);

private:
    int m_width, m_height;
    void *m_window = nullptr;
    std::optional<CStage> m_stage; // while the engine runs
    rw::Charset *m_letters = nullptr;
};

// The data folder that a file lies in: its loose files and those of its archive.
class GameData {
public:
    explicit GameData(const std::string &pathOfAFile) : m_folder(FindDataFolder(pathOfAFile)) {}

    // "player.dff" in the archive, "models/generic/wheels.txd" beside it; nothing when it is missing.
    std::vector<uint8_t> Load(const std::string &name) const;

private:
    std::string m_folder;
};

// A model with its textures.
class TexturedModel {
public:
    TexturedModel(const GameData &data, const std::string &model, const std::string &textures);
    ~TexturedModel();
    TexturedModel(const TexturedModel &) = delete;
    TexturedModel &operator=(const TexturedModel &) = delete;

    RpClump *clump = nullptr; // null when it is missing or damaged

private:
    RwTexDictionary *m_textures = nullptr;
};
