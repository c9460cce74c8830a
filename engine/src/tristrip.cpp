/*
 * Turns the triangles of a geometry into strips, one mesh for each material. StripBuilder collects
 * a material's triangles as nodes, pairs their edges, walks across them to form strips and writes
 * the indices; these steps share the node array and must run in that order. Whether an index
 * position is even or odd decides the winding, so both writers look at it first. The finished
 * meshes are read back and compared with the triangles, and a mismatch ends the program.
 */
#include "rwgeometry.h"
#include "rwstream.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace rw {

// Joins triangles of one material through edges that they share in opposite directions, and stitches the strips to one
// list of indices by repeating some. The steps are quadratic: this is for small meshes that the game makes itself.
namespace {

struct StripEdge {
    int32 node; // the neighbour across this edge
    uint8 edge; // its number there
    bool isConnected;
    bool isStrip; // a strip crosses here
};

struct StripNode {
    uint16 v[3];
    StripEdge edges[3]; // edge k joins v[k] and the next corner
    int32 strip;        // first node of its strip, -1: not yet in one
    Link inList;

    // A node has at most two strip edges, the entry and the exit. With the entry as except this
    // gives the exit, or -1 at the end of the strip.
    int32 findStripEdge(int32 except = -1) const {
        for(int32 k = 0; k < 3; k++)
            if(edges[k].isStrip && k != except)
                return k;
        return -1;
    }
};

int32 after(int32 corner) { return (corner + 1) % 3; }

struct StripBuilder {
    StripNode *nodes;
    int32 numNodes;
    LinkList ends;  // first and last nodes of strips, and nodes that lost all their neighbours
    LinkList alone; // nodes that never had one
    uint16 *out;
    uint32 count;

    void collect(const Geometry *geometry, int32 material);
    void connect();
    void findStrips();
    void write();

private:
    void connectEdge(int32 node, int32 edge);
    void writeStrip(StripNode *node, int32 exit);
    void writeTriangle(const StripNode *node);
    bool isEven() const { return count % 2 == 0; }
};

// Neither can be drawn, and neither could be found again by the verification.
bool isDrawn(const Geometry *geometry, const Triangle &t) {
    return t.material < geometry->materialList.count && t.v[0] != t.v[1] && t.v[1] != t.v[2] && t.v[2] != t.v[0];
}

void StripBuilder::collect(const Geometry *geometry, int32 material) {
    numNodes = 0;
    count = 0;
    ends.init();
    alone.init();
    for(int32 i = 0; i < geometry->numTriangles; i++) {
        const Triangle &t = geometry->triangles[i];
        if(t.material != material || !isDrawn(geometry, t))
            continue;
        StripNode &node = nodes[numNodes++];
        // The array still holds the nodes of the previous material, whose connections and strip
        // marks must go.
        node = {};
        memcpy(node.v, t.v, sizeof(node.v));
        node.strip = -1;
    }
}

void StripBuilder::connectEdge(int32 node, int32 edge) {
    const uint16 from = nodes[node].v[edge], to = nodes[node].v[after(edge)];
    for(int32 i = 0; i < numNodes; i++)
        for(int32 k = 0; k < 3; k++) {
            StripEdge &other = nodes[i].edges[k];
            // The neighbour runs along the edge the other way: 1 to 2 here matches 2 to 1 there.
            // Where three triangles meet at an edge, one is left without a partner.
            if(other.isConnected || nodes[i].v[k] != to || nodes[i].v[after(k)] != from)
                continue;
            other = { node, uint8(edge), true, false };
            nodes[node].edges[edge] = { i, uint8(k), true, false };
            return;
        }
}

void StripBuilder::connect() {
    for(int32 i = 0; i < numNodes; i++)
        for(int32 k = 0; k < 3; k++)
            if(!nodes[i].edges[k].isConnected)
                connectEdge(i, k);
}

// Walks from a free node to the first neighbour that is in no strip yet, until there is none. It
// leaves the start in one direction, so the start has at most one strip edge; setting strip at
// each step keeps the walk from meeting itself.
void StripBuilder::findStrips() {
    for(int32 i = 0; i < numNodes; i++) {
        StripNode *node = &nodes[i];
        if(node->strip >= 0)
            continue;
        node->strip = i;
        if(!node->edges[0].isConnected && !node->edges[1].isConnected && !node->edges[2].isConnected) {
            alone.append(&node->inList);
            continue;
        }
        ends.append(&node->inList);
        bool moved = false;
        for(int32 k = 0; k < 3; k++) {
            StripEdge &edge = node->edges[k];
            if(!edge.isConnected || nodes[edge.node].strip >= 0)
                continue;
            edge.isStrip = true;
            nodes[edge.node].edges[edge.edge].isStrip = true;
            node = &nodes[edge.node];
            node->strip = i;
            moved = true;
            k = -1; // look at the first edge of the new one
        }
        // Without a move the first and last node are the same, and its one link is already in the
        // list.
        if(moved)
            ends.append(&node->inList);
    }
}

// Writes the strip that leaves node through edge exit. Corners 0 1 2 that leave by edge 1 to a
// neighbour 2 1 3 give 0 1 2 3; at the odd position 1 2 3 is read as 2 1 3.
void StripBuilder::writeStrip(StripNode *node, int32 exit) {
    const bool hasStitch = count > 0;
    // The two stitching indices are filled in last, once the first corner is known. Being two,
    // they leave isEven() true for start as well.
    const uint32 start = hasStitch ? count + 2 : 0;
    const int32 last = (exit + 2) % 3;
    uint32 place = start;
    int32 corner = isEven() ? last : after(exit);
    out[place++] = node->v[last];
    out[place++] = node->v[isEven() ? exit : after(exit)];

    int32 previousTurn = -1; // none
    while(exit >= 0) {
        corner = after(corner);
        // 1 if the exit is the next edge after the entry, 0 if it is the one after that. Either
        // way the index written below is the corner that is not on the entry edge.
        const int32 turn = corner == exit;
        if(turn == previousTurn) { // two turns the same way need a swap
            // Turns x y z into x y x z. The triangle x y x draws nothing, and y x z one position
            // later keeps the winding but offers the edge x z to the next triangle instead of y z.
            out[place] = out[place - 2];
            place++;
        }
        out[place++] = node->v[turn ? after(exit) : exit];
        const StripEdge &edge = node->edges[exit];
        node = &nodes[edge.node];
        corner = edge.edge;
        previousTurn = turn;
        exit = node->findStripEdge(edge.edge);
    }
    out[place++] = node->v[(corner + 2) % 3];

    if(hasStitch) {
        // Between a b and c d this gives a b b c c d, where each triangle across the seam repeats
        // an index and draws nothing.
        out[count] = out[count - 1];
        out[count + 1] = out[count + 2];
    }
    count = place;
}

void StripBuilder::writeTriangle(const StripNode *node) {
    // At an odd position the first two corners change places: 3 4 5 after 0 1 2 gives 0 1 2 2 4 4
    // 3 5.
    const int32 first = isEven() ? 0 : 1;
    if(count > 0) {
        out[count] = out[count - 1];
        out[count + 1] = node->v[first];
        count += 2;
    }
    out[count++] = node->v[first];
    out[count++] = node->v[1 - first];
    out[count++] = node->v[2];
}

void StripBuilder::write() {
    // Both ends of a strip are in the list; starting just from the node that gave the strip its
    // number writes it once.
    for(StripNode *node : each(ends, &StripNode::inList))
        if(node == &nodes[node->strip] && node->findStripEdge() >= 0)
            writeStrip(node, node->findStripEdge());
    for(StripNode *node : each(ends, &StripNode::inList))
        if(node->findStripEdge() < 0)
            writeTriangle(node);
    for(StripNode *node : each(alone, &StripNode::inList))
        writeTriangle(node);
}

bool isSameTriangle(const uint16 *a, const uint16 *b) {
    for(int32 k = 0; k < 3; k++)
        if(a[0] == b[k] && a[1] == b[after(k)] && a[2] == b[after(after(k))])
            return true;
    return false;
}

// Do the strips draw each triangle once, with its winding?
bool verify(const Geometry *geometry, bool *isFound) {
    for(int32 m = 0; m < geometry->meshHeader->numMeshes; m++) {
        const Mesh &mesh = geometry->meshHeader->getMeshes()[m];
        for(uint32 j = 0; j + 2 < mesh.numIndices; j++) {
            const uint16 *in = &mesh.indices[j];
            const uint16 v[3] = { in[j % 2], in[1 - j % 2], in[2] };
            if(v[0] >= geometry->numVertices || v[1] >= geometry->numVertices || v[2] >= geometry->numVertices) {
                printf("triangle %d %d %d out of range (%d)\n", v[0], v[1], v[2], geometry->numVertices);
                return false;
            }
            if(v[0] == v[1] || v[1] == v[2] || v[2] == v[0])
                continue;
            // Triangles already found are passed over, so identical copies need a strip triangle
            // apiece.
            int32 i = 0;
            while(i < geometry->numTriangles &&
                  (isFound[i] || geometry->triangles[i].material != m || !isSameTriangle(v, geometry->triangles[i].v)))
                i++;
            if(i == geometry->numTriangles)
                return false;
            isFound[i] = true;
        }
    }
    for(int32 i = 0; i < geometry->numTriangles; i++)
        if(!isFound[i] && isDrawn(geometry, geometry->triangles[i]))
            return false;
    return true;
}

} // namespace

void Geometry::buildTristrips() {
    const int32 numMeshes = materialList.count;
    RW_FREE(meshHeader);
    meshHeader = nullptr;

    // A triangle takes three indices and two to stitch it. All materials write into one buffer, one after the other.
    const Scratch<StripNode> nodes(numTriangles, ID_GEOMETRY);
    const Scratch<uint16> indices(numTriangles * 5, ID_GEOMETRY);
    const Scratch<uint32> counts(numMeshes, ID_GEOMETRY);
    StripBuilder builder;
    builder.nodes = nodes;
    uint32 total = 0;
    for(int32 i = 0; i < numMeshes; i++) {
        builder.out = indices + total;
        builder.collect(this, i);
        builder.connect();
        builder.findStrips();
        builder.write();
        counts[i] = builder.count;
        total += builder.count;
    }

    allocateMeshes(numMeshes, total, false);
    meshHeader->flags = MeshHeader::TRISTRIP;
    Mesh *meshes = meshHeader->getMeshes();
    for(int32 i = 0; i < numMeshes; i++) {
        meshes[i].material = materialList.materials[i];
        meshes[i].numIndices = counts[i];
    }
    meshHeader->setupIndices();
    // One copy fills all meshes, which relies on their indices lying one after the other in
    // material order. Without materials there is no meshes[0] to read.
    if(total > 0)
        memcpy(meshes[0].indices, indices, total * sizeof(uint16));

    const Scratch<bool> isFound(numTriangles, ID_GEOMETRY);
    std::fill_n(isFound.data(), numTriangles, false);
    if(!verify(this, isFound)) {
        fputs("TRISTRIP verify failed\n", stderr);
        exit(1);
    }
}

} // namespace rw
