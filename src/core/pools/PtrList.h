#pragma once

#include <cstddef>

class CPtrNode {
public:
    void *item;
    CPtrNode *prev;
    CPtrNode *next;

    // From the pool of nodes. Null, after a report, when it is full.
    static void *operator new(size_t size) noexcept;
    static void operator delete(void *node, size_t size);
};

// A list of pointers in pooled nodes: the sector lists, the moving entities. It is one pointer, so that the grid of
// sectors is small and can be copied as bytes.
class CPtrList {
public:
    CPtrNode *first = nullptr;

    CPtrList() = default;
    ~CPtrList() { Flush(); }
    CPtrList(const CPtrList &) = delete;
    CPtrList &operator=(const CPtrList &) = delete;

    bool IsEmpty() const { return !first; }
    CPtrNode *InsertItem(void *item); // at the front; null when there is no node left: the item is not in the list then
    void RemoveItem(void *item);      // every node that holds it
    void DeleteNode(CPtrNode *node);
    void TakeNode(CPtrNode *node, CPtrList &from); // to the front of this list, without a new node
    void Flush();

private:
    void Link(CPtrNode *node);
    void Unlink(CPtrNode *node);
};

// Walks a list while the items may be removed, deleted and replaced, the one that comes next included:
//     CPtrListWalk walk(list);
//     while(CEntity *entity = walk.Next<CEntity>())
//         entity->ProcessControl();
// What is inserted meanwhile stands at the front and is not visited.
// Where nothing can leave the list a plain loop from `first` over `next` is enough and costs less.
class CPtrListWalk {
public:
    explicit CPtrListWalk(const CPtrList &list) : m_next(list.first), m_outer(ms_innermost) { ms_innermost = this; }
    ~CPtrListWalk() { ms_innermost = m_outer; }
    CPtrListWalk(const CPtrListWalk &) = delete;
    CPtrListWalk &operator=(const CPtrListWalk &) = delete;

    // Null at the end.
    template <class T>
    T *Next() {
        if(!m_next)
            return nullptr;
        T *item = static_cast<T *>(m_next->item);
        m_next = m_next->next;
        return item;
    }

private:
    friend class CPtrList;
    static void NodeGoes(CPtrNode *node); // moves on every walk that waits at it

    CPtrNode *m_next;
    CPtrListWalk *m_outer;
    static CPtrListWalk *ms_innermost;
};
