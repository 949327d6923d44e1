#include "app/document/Glimpse.h"

#include "app/document/KestravaDoc.h"

using namespace OrvanAV;

Glimpse::~Glimpse() {
    current = nullptr;
    if (m_wasUsed && GetOpenDocument()) {
        GetOpenDocument()->UpdateRender();
    }
}

Glimpse::Describing::Describing(CTPos position) {
    if (current) {
        const CTDur margin(Seconds(1)); // the frame begins before the position, and has two fields
        part = CTRange(position - margin, position + margin);
        current->m_wasUsed = true;
    }
}
