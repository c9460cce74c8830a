#pragma once

// Section "path" of definition and placement files: a header line, and twelve lines with a point each; then the next
// group.
class CPathLines {
public:
    void Read(const char *line, bool isDetached); // detached: of no model, whatever the header says

private:
    int m_node = -1; // the next one; -1: the header
    int m_type = -1;
    int m_id = -1;
};
