#include "peds/Population.h"

#include "core/Debug.h"
#include "core/FileMgr.h"
#include "core/World.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "objects/DummyObject.h"
#include "objects/Object.h"

#include <algorithm>
#include <cstring>

int32_t CPopulation::ms_pPedGroups[NUM_PED_GROUPS][PED_GROUP_SIZE];
int32_t CPopulation::NumTarvoYarbCops;

// A group is a line of sixteen model names. One with fewer is no group: the next line takes its place.
void CPopulation::LoadPedGroups() {
    std::fill_n(ms_pPedGroups[0], NUM_PED_GROUPS * PED_GROUP_SIZE, -1);
    const int fd = CFileMgr::OpenFile("DATA\\PEDGRP.DAT", "r");
    if(!KX7_CHECK(fd > 0))
        return;
    char line[1024];
    int group = 0;
    while(group < NUM_PED_GROUPS && CFileMgr::ReadLine(fd, line, sizeof(line))) {
        int32_t members[PED_GROUP_SIZE];
        int numMembers = 0;
        const char *const BETWEEN = " ,\t\r\n";
        char *rest;
        for(char *name = strtok_r(line, BETWEEN, &rest); name && *name != '#' && numMembers < PED_GROUP_SIZE;
            name = strtok_r(nullptr, BETWEEN, &rest)) {
            int id = -1;
            CModelInfo::GetModelInfo(name, &id);
            members[numMembers++] = id;
        }
        if(numMembers == PED_GROUP_SIZE)
            std::copy_n(members, PED_GROUP_SIZE, ms_pPedGroups[group++]);
    }
    CFileMgr::CloseFile(fd);
}

// The glass code draws these.
static bool IsClearGlass(int modelIndex) {
    const CBaseModelInfo *info = CModelInfo::GetModelInfo(modelIndex);
    if(!info || (info->m_type != MITYPE_SIMPLE && info->m_type != MITYPE_TIME))
        return false;
    const CSimpleModelInfo *model = static_cast<const CSimpleModelInfo *>(info);
    return model->bIsWindow && !model->bIsOpaqueGlass;
}

void CPopulation::ConvertToDummyObject(CObject *object) {
    CDummyObject *dummy = new CDummyObject(object);
    if(!dummy)
        return;
    dummy->GetMatrix() = object->originalPlacement;
    dummy->UpdateRwFrame();
    if(IsClearGlass(dummy->m_modelIndex))
        dummy->bIsVisible = false;
    CWorld::Remove(object);
    delete object;
    CWorld::Add(dummy);
}
