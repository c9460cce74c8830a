#include "core/pools/EntryInfoList.h"
#include "core/pools/PtrList.h"

CPtrListWalk *CPtrListWalk::ms_innermost;

void CPtrList::Link(CPtrNode *node) {
    node->prev = nullptr;
    node->next = first;
    if(first)
        first->prev = node;
    first = node;
}

void CPtrList::Unlink(CPtrNode *node) {
    CPtrListWalk::NodeGoes(node);
    (node->prev ? node->prev->next : first) = node->next;
    if(node->next)
        node->next->prev = node->prev;
}

CPtrNode *CPtrList::InsertItem(void *item) {
    CPtrNode *node = new CPtrNode;
    if(!node)
        return nullptr;
    node->item = item;
    Link(node);
    return node;
}

void CPtrList::RemoveItem(void *item) {
    for(CPtrNode *node = first, *next; node; node = next) {
        next = node->next;
        if(node->item == item)
            DeleteNode(node);
    }
}

void CPtrList::DeleteNode(CPtrNode *node) {
    Unlink(node);
    delete node;
}

void CPtrList::TakeNode(CPtrNode *node, CPtrList &from) {
    from.Unlink(node);
    Link(node);
}

void CPtrList::Flush() {
    while(first)
        DeleteNode(first);
}

void CPtrListWalk::NodeGoes(CPtrNode *node) {
    for(CPtrListWalk *walk = ms_innermost; walk; walk = walk->m_outer)
        if(walk->m_next == node)
            walk->m_next = node->next;
}

bool CEntryInfoList::Enter(CPtrList &list, CSector *sector, void *item) {
    CPtrNode *node = list.InsertItem(item);
    if(!node)
        return false;
    CEntryInfoNode *entry = new CEntryInfoNode{ &list, node, sector, nullptr, first };
    if(!entry) {
        list.DeleteNode(node);
        return false;
    }
    if(first)
        first->prev = entry;
    first = entry;
    return true;
}

void CEntryInfoList::Move(CEntryInfoNode *entry, CPtrList &list, CSector *sector) {
    list.TakeNode(entry->listnode, *entry->list);
    entry->list = &list;
    entry->sector = sector;
}

void CEntryInfoList::Leave(CEntryInfoNode *entry) {
    entry->list->DeleteNode(entry->listnode);
    (entry->prev ? entry->prev->next : first) = entry->next;
    if(entry->next)
        entry->next->prev = entry->prev;
    delete entry;
}

void CEntryInfoList::LeaveAll() {
    while(first)
        Leave(first);
}
