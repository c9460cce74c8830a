#pragma once

class CSceneEdit {
public:
    static inline bool m_bEditOn = false;
};
