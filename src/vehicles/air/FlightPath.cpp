#include "vehicles/air/FlightPath.h"

#include "core/debug/Debug.h"
#include "core/files/FileMgr.h"
#include "core/files/SharedBuffers.h"
#include "vehicles/air/Plane.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>

// The line behind this one; null at the end.
static const char *nextLine(const char *text) {
    const char *end = strchr(text, '\n');
    return end ? end + 1 : nullptr;
}

CPathPoint *CPlane::LoadPath(const char *file, int32_t &outCount, float &outLength, bool closed) {
    outCount = 0;
    outLength = 0.0f;
    if(CFileMgr::LoadFile(file, work_buff, sizeof(work_buff), "rb") <= 0)
        return nullptr;
    const char *const text = reinterpret_cast<const char *>(work_buff), *line = text;
    int32_t announced = 0;
    if(sscanf(text, "%d", &announced) != 1 || announced <= 0)
        return nullptr;
    // No more than the file has lines, whatever it says.
    const int32_t numLines = static_cast<int32_t>(std::count(text, text + strlen(text), '\n')) + 1;
    CPathPoint *const points = new CPathPoint[static_cast<size_t>(std::min(announced, numLines))]();
    while(outCount < std::min(announced, numLines) && (line = nextLine(line))) {
        CPathPoint &point = points[outCount];
        if(sscanf(line, "%f %f %f", &point.x, &point.y, &point.z) != 3)
            break;
        outCount++;
    }
    if(outCount < announced)
        kx7_usererror("%s has %d of its %d points", file, outCount, announced);
    for(int32_t i = 0; i < outCount; i++) {
        points[i].distance = outLength;
        if(i + 1 < outCount || closed) {
            const CPathPoint &next = points[(i + 1) % outCount];
            outLength += std::hypot(next.x - points[i].x, next.y - points[i].y);
        }
    }
    if(outCount > 0)
        return points;
    delete[] points;
    return nullptr;
}
