/*
 * Fills, changes, saves and loads one static table of gang records, from which ChooseGangPedModel
 * picks the looks of a member. The setters write into the table directly, and their gang number
 * must be a valid index, since they do not check it. Saving copies the table byte for byte.
 * Loading runs Initialise first, then replaces the records one by one after checking their models
 * and weapons. The attack flags lie in a table of their own and are not part of the saved block.
 */
#include "peds/kinds/Gangs.h"

#include "core/files/SaveBuffer.h"
#include "core/math/Random.h"
#include "core/streaming/Streaming.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"

#include <array>

static const char GANGS_TAG[4] = "GNG";

CGangInfo CGangs::Gang[NUM_GANGS];
bool CGangs::GangAttackWithCops[NUM_GANGS];

void CGangs::Initialise() {
    static const struct {
        int32_t vehicle, ped1, ped2;
    } gangs[] = { { 164, 83, 84 }, { 142, 85, 86 }, { 179, 87, 88 }, { -1, 89, 90 },
                  { -1, 91, 92 },  { 166, 93, 94 }, { -1, 95, 96 },  { 187, 63, 64 } }; // the ninth belongs to scripts
    for(size_t i = 0; i < std::size(gangs); i++) {
        Gang[i].m_nVehicleModel = gangs[i].vehicle;
        Gang[i].m_nPedModel1 = gangs[i].ped1;
        Gang[i].m_nPedModel2 = gangs[i].ped2;
    }
    Gang[7].m_nWeapon1 = Gang[7].m_nWeapon2 = WEAPONTYPE_GOLFCLUB;
    for(CGangInfo &gang : Gang)
        gang.m_nModelOverride = -1;
}

void CGangs::SetGangPedModels(int16_t gang, int32_t model1, int32_t model2) {
    Gang[gang].m_nPedModel1 = model1;
    Gang[gang].m_nPedModel2 = model2;
}

static eWeaponType ToWeapon(int32_t number) {
    // Numbers from outside become an enum value only when in range; the rest, negative ones
    // included, mean unarmed.
    return number >= 0 && number < NUM_WEAPON_TYPES ? static_cast<eWeaponType>(number) : WEAPONTYPE_UNARMED;
}

void CGangs::SetGangWeapons(int16_t gang, int32_t weapon1, int32_t weapon2) {
    Gang[gang].m_nWeapon1 = ToWeapon(weapon1);
    Gang[gang].m_nWeapon2 = ToWeapon(weapon2);
}

void CGangs::SetWillAttackPlayerWithCops(ePedType type, bool will) {
    if(IsGang(type))
        GangAttackWithCops[type - PEDTYPE_GANG1] = will;
}

bool CGangs::GetWillAttackPlayerWithCops(ePedType type) {
    // The type test has to come first: for other types the subtraction would give an index outside
    // the table.
    return IsGang(type) && GangAttackWithCops[type - PEDTYPE_GANG1];
}

bool CGangs::HaveGangModelsLoaded(int16_t gang) {
    return CStreaming::IsLoaded(Gang[gang].m_nPedModel1) && CStreaming::IsLoaded(Gang[gang].m_nPedModel2);
}

int32_t CGangs::ChooseGangPedModel(int16_t gang) {
    const CGangInfo &info = Gang[gang];
    // Without an override the masked draw lies between 0 and 65535, and 32767 of those 65536
    // values pick the first model, so the two are about equally likely. With an override nothing
    // is drawn.
    const bool takesFirst = info.m_nModelOverride != -1 || (myrand() & 0xFFFF) < 0x7FFF;
    return takesFirst ? info.m_nPedModel1 : info.m_nPedModel2;
}

void CGangs::SaveAllGangData(uint8_t *buffer, uint32_t *size) {
    *size = SAVE_HEADER_SIZE + sizeof(Gang);
    CSaveWriter writer(buffer);
    writer.WriteHeader(GANGS_TAG, *size);
    writer.WriteBytes(Gang, sizeof(Gang));
    writer.Finish(*size);
}

static int32_t TakeModel(int32_t saved, ModelInfoType type, int32_t otherwise) {
    const CBaseModelInfo *info = CModelInfo::GetModelInfo(saved);
    // -1 passes as it is, because it means no model. A number that names nothing, or a vehicle
    // where a ped is wanted, gives way to the fallback.
    return saved == -1 || (info && info->m_type == type) ? saved : otherwise;
}

void CGangs::LoadAllGangData(uint8_t *buffer, uint32_t size) {
    Initialise();
    CSaveReader reader(buffer, size);
    reader.ReadHeader(GANGS_TAG);
    for(CGangInfo &gang : Gang) {
        CGangInfo saved;
        reader.ReadBytes(&saved, sizeof(saved));
        // When the data runs out, this gang and those after it keep what they had before the loop.
        if(reader.HasFailed())
            break;
        saved.m_nVehicleModel = TakeModel(saved.m_nVehicleModel, MITYPE_VEHICLE, gang.m_nVehicleModel);
        saved.m_nPedModel1 = TakeModel(saved.m_nPedModel1, MITYPE_PED, gang.m_nPedModel1);
        saved.m_nPedModel2 = TakeModel(saved.m_nPedModel2, MITYPE_PED, gang.m_nPedModel2);
        gang = saved;
        // The saved bytes may hold a number that is no weapon, so both weapons pass through the
        // range check after the plain copy.
        gang.m_nWeapon1 = ToWeapon(saved.m_nWeapon1);
        gang.m_nWeapon2 = ToWeapon(saved.m_nWeapon2);
    }
    reader.Finish();
}
