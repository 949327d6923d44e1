#include "app/document/Selection.h"

#include "app/document/Clipboard.h"
#include "app/document/Film.h"
#include "app/document/SelectionVisitor.h"

bool Selection::Accept(SelectionVisitor& visitor) const {
    return visitor.VisitSelection(*this);
}

Timeline::Visit_Result Selection::Traverse(Timeline::CVisitor&) const {
    return Timeline::Visit_Continue;
}

void Selection::CopyToClipboard(UINT format) const {
    CClipboardWriter writer(format);
    writer.GetArchive() << this;
}

std::unique_ptr<Selection> ReadClipboardSelection(UINT format) {
    CClipboardReader reader(format);
    if (!reader.HasData()) {
        return nullptr;
    }
    // What is half read when the data turns out to be damaged must not touch the open film as it goes.
    Film none;
    const FilmScope scope(&none);
    return Persist::ReadOwned<Selection>(reader.GetArchive());
}
