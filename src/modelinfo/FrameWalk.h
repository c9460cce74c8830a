#pragma once

#include "fakerw/Rw.h"

// The frames below another one: a frame comes before its children, and they before its siblings.

// The first one that matches; null for none.
template <class Match>
RwFrame *FindFrame(RwFrame *parent, Match matches) {
    for(RwFrame *frame = parent->child; frame; frame = frame->next) {
        if(matches(frame))
            return frame;
        if(RwFrame *below = FindFrame(frame, matches))
            return below;
    }
    return nullptr;
}

template <class Visit>
void ForEachFrame(RwFrame *parent, Visit visit) {
    FindFrame(parent, [&visit](RwFrame *frame) {
        visit(frame);
        return false;
    });
}
