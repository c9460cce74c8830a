#pragma once

// Everything that is loaded from the archive has one number. The ranges follow each other without a gap.

const int NUM_MODELS = 6500;    // model ids
const int NUM_TXD_SLOTS = 1385; // texture dictionaries
const int NUM_COL_SLOTS = 31;   // collision files
const int NUM_ANIM_BLOCKS = 35; // animation files

const int STREAM_OFFSET_MODEL = 0;
const int STREAM_OFFSET_TXD = STREAM_OFFSET_MODEL + NUM_MODELS;
const int STREAM_OFFSET_COL = STREAM_OFFSET_TXD + NUM_TXD_SLOTS;
const int STREAM_OFFSET_ANIM = STREAM_OFFSET_COL + NUM_COL_SLOTS;
const int NUMSTREAMINFO = STREAM_OFFSET_ANIM + NUM_ANIM_BLOCKS;

static_assert(STREAM_OFFSET_TXD == 6500 && STREAM_OFFSET_COL == 7885 && STREAM_OFFSET_ANIM == 7916 &&
                  NUMSTREAMINFO == 7951,
              "save games and scripts hold these numbers");

// Range only: whether a model is defined, ask CModelInfo.
inline bool IsModelId(int id) { return id >= 0 && id < NUM_MODELS; }

inline bool IsTxdId(int id) { return id >= STREAM_OFFSET_TXD && id < STREAM_OFFSET_COL; }
inline bool IsColId(int id) { return id >= STREAM_OFFSET_COL && id < STREAM_OFFSET_ANIM; }
inline bool IsAnimId(int id) { return id >= STREAM_OFFSET_ANIM && id < NUMSTREAMINFO; }

inline bool IsStreamId(int id) { return id >= 0 && id < NUMSTREAMINFO; }
