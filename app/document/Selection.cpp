#include "app/document/Selection.h"

#include "app/document/Clipboard.h"
#include "app/document/Film.h"
#include "app/document/FilmPicture.h"
#include "app/document/SelectionVisitor.h"
#include "engine/foundation/PictureUtilities.h"

using namespace OrvanAV;
using namespace Timeline;

bool Selection::Accept(SelectionVisitor& visitor) const {
    return visitor.VisitSelection(*this);
}

Timeline::Visit_Result Selection::Traverse(Timeline::CVisitor&) const {
    return Timeline::Visit_Continue;
}

// The frame of their film comes before the objects.
void Selection::CopyToClipboard(UINT format) const {
    CClipboardWriter writer(format);
    CDIBFormat frame = GetProjectVideoFormat() ? *GetProjectVideoFormat() : CDIBFormat();
    frame.Serialize(writer.GetArchive());
    writer.GetArchive() << this;
}

// Titles and effects keep their size in the picture when the other film has another frame.
static void FitIntoFilm(const Selection& copies, const CDIBFormat& frame) {
    struct Fitter : CVisitor {
        explicit Fitter(double factor) : scaler(factor) {}
        Visit_Result VisitTimeObject(CTimeObject* object) override { return scaler.Traverse(object); }
        Visit_Result VisitOwnable(COwnable* attribute) override { return attribute->Accept(scaler); }
        SpatialScaler scaler;
    };
    if (const CDIBFormat* const film = GetProjectVideoFormat()) {
        Fitter fitter(GetScaleForVideoFormat(frame, *film));
        copies.Traverse(fitter);
    }
}

std::unique_ptr<Selection> ReadClipboardSelection(UINT format) {
    CClipboardReader reader(format);
    if (!reader.HasData()) {
        return nullptr;
    }
    CDIBFormat frame;
    frame.Serialize(reader.GetArchive());
    std::unique_ptr<Selection> copies;
    {
        // What is half read when the data turns out to be damaged must not touch the open film as it goes.
        Film none;
        const FilmScope scope(&none);
        copies = Persist::ReadOwned<Selection>(reader.GetArchive());
    }
    if (copies) {
        FitIntoFilm(*copies, frame);
    }
    return copies;
}
