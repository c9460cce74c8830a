#pragma once

template <class T>
struct CLink {
    T item;
    CLink *prev;
    CLink *next;

    void Unlink() {
        prev->next = next;
        next->prev = prev;
    }
    void LinkAfter(CLink &link) {
        prev = &link;
        next = link.next;
        link.next->prev = this;
        link.next = this;
    }
};

// An ordered list with room for a fixed number of items, taken once. Walk it from head.next to &tail, or from tail.prev
// back to &head.
template <class T>
class CLinkList {
public:
    CLink<T> head, tail;

    CLinkList() = default;
    CLinkList(const CLinkList &) = delete;
    CLinkList &operator=(const CLinkList &) = delete;

    void Init(int size) {
        m_links = new CLink<T>[size];
        head.next = &tail;
        tail.prev = &head;
        m_freeHead.next = &m_freeTail;
        m_freeTail.prev = &m_freeHead;
        while(size > 0)
            m_links[--size].LinkAfter(m_freeHead);
    }
    void Shutdown() {
        delete[] m_links;
        m_links = nullptr;
    }

    // Null when the list is full.
    CLink<T> *Insert(const T &item) { return InsertBefore(head.next, item); }
    // Ascending by the item's `sort`, in front of its equals.
    CLink<T> *InsertSorted(const T &item) {
        CLink<T> *next = head.next;
        while(next != &tail && next->item.sort < item.sort)
            next = next->next;
        return InsertBefore(next, item);
    }
    void MoveToFront(CLink<T> *link) {
        link->Unlink();
        link->LinkAfter(head);
    }
    void Remove(CLink<T> *link) {
        link->Unlink();
        link->LinkAfter(m_freeHead);
    }
    void Clear() {
        while(head.next != &tail)
            Remove(head.next);
    }

private:
    CLink<T> *InsertBefore(CLink<T> *next, const T &item) {
        CLink<T> *link = m_freeHead.next;
        if(link == &m_freeTail)
            return nullptr;
        link->Unlink();
        link->LinkAfter(*next->prev);
        link->item = item;
        return link;
    }

    CLink<T> m_freeHead, m_freeTail;
    CLink<T> *m_links = nullptr;
};
