#include "core/player/PlayerSkin.h"

#include "core/player/PlayerInfo.h"
#include "fakerw/Rt.h"
#include "fakerw/Rw.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "rw/RwHelper.h"
#include "rw/TxdStore.h"

#include <cstdio>
#include <cstring>

static RwTexture *ReadPicture(const char *name) {
    char path[64];
    snprintf(path, sizeof(path), "skins\\%s.bmp", name);
    RwTexture *texture = MakeTexture(RtBMPImageRead(path));
    if(texture)
        RwTextureSetFilterMode(texture, rw::Texture::LINEAR);
    return texture;
}

static RwTexture *FindUsualClothes() {
    const CBaseModelInfo *model = CModelInfo::GetModelInfo(MODEL_PLAYER);
    const TxdDef *txd = model && model->m_txdSlot >= 0 ? CTxdStore::GetSlot(model->m_txdSlot) : nullptr;
    RwTexture *texture = txd && txd->texDict ? RwTexDictionaryFindNamedTexture(txd->texDict, "player") : nullptr;
    return texture ? RwTextureAddRef(texture) : nullptr;
}

RwTexture *CPlayerSkin::GetSkinTexture(const char *name) {
    const bool isPicture = name[0] && !strpbrk(name, "/\\\"$:") && !strstr(name, ".."); // of that folder
    RwTexture *texture = isPicture ? ReadPicture(name) : nullptr;
    return texture ? texture : FindUsualClothes();
}

// ---------------------------------------------------------------- of a player

void CPlayerInfo::SetPlayerSkin(const char *name) {
    snprintf(m_aSkinName, sizeof(m_aSkinName), "%s", name);
    LoadPlayerSkin();
}

void CPlayerInfo::LoadPlayerSkin() {
    DeletePlayerSkin();
    m_pSkinTexture = CPlayerSkin::GetSkinTexture(m_aSkinName);
}

void CPlayerInfo::DeletePlayerSkin() {
    if(m_pSkinTexture)
        RwTextureDestroy(m_pSkinTexture);
    m_pSkinTexture = nullptr;
}
