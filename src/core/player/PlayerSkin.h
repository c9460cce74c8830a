#pragma once

namespace rw {
struct Texture;
}

// Pictures that the player can wear instead of his usual clothes: "skins\NAME.bmp".
class CPlayerSkin {
public:
    // The caller gives it back. His usual clothes for a name without a picture; null while he has no model.
    static rw::Texture *GetSkinTexture(const char *name);

    // The player turns beside the list of clothes, in those that are chosen there. Nobody is there before a game.
    static void RenderFrontendSkinEdit();
    static void EndFrontendSkinEdit(); // the page is left
};
