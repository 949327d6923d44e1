#include "app/edits/Selection.h"

#include "app/document/TimeObject.h"

Timeline::Visit_Result Selection::Traverse(Timeline::CVisitor&) const {
    return Timeline::Visit_Continue;
}
