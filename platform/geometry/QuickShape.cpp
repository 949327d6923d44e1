#include "platform/geometry/QuickShape.h"

#include "platform/base/Archive.h"
#include "platform/geometry/QuickShapeKinds.h"

namespace {

const QuickShapeKind& GetKind(int type) {
    return GetQuickShapeKinds().at(static_cast<std::size_t>(type));
}

} // namespace

IMPLEMENT_SERIAL(O2DQuickShape, CObject, 1)

void O2DQuickShapeParam::SetValue(int value) {
    m_value = std::clamp(value, m_minimum, m_maximum);
}

O2DQuickShape::O2DQuickShape(int type) : m_type(type), m_parameters(GetKind(type).parameters) {}

CString O2DQuickShape::GetName() const {
    return GetKind(m_type).name;
}

void O2DQuickShape::SetParameter(int index, const O2DQuickShapeParam& parameter) {
    m_parameters.at(static_cast<std::size_t>(index)) = parameter;
}

O2DPolyCurve O2DQuickShape::GetOutline(const O2DDblRect& rect) const {
    if (rect.IsRectEmpty()) {
        return {};
    }
    O2DPolyCurve outline = GetKind(m_type).outline(m_parameters, rect.Width(), rect.Height());
    outline.Transform(O2DLtTranslate(rect.left, rect.top));
    return outline;
}

// The kind, the number of its handles, and their values.
void O2DQuickShape::Serialize(CArchive& archive) {
    if (archive.IsStoring()) {
        archive << m_type << GetNumParameters();
        for (const O2DQuickShapeParam& parameter : m_parameters) {
            archive << parameter.GetValue();
        }
        return;
    }
    std::int32_t type = 0, count = 0;
    archive >> type >> count;
    const O2DQuickShape* shape = O2DQuickShapesLibrary::Instance().GetQuickShape(type);
    if (!shape || count < 0) {
        archive.Fail(CArchiveException::badIndex);
    }
    archive.CheckCount(static_cast<std::uint64_t>(count), sizeof(std::int32_t));
    *this = *shape;
    for (int i = 0; i < count; ++i) {
        std::int32_t value = 0;
        archive >> value;
        if (i < GetNumParameters()) { // another version may know more or fewer handles
            m_parameters[static_cast<std::size_t>(i)].SetValue(value);
        }
    }
}

const O2DQuickShapesLibrary& O2DQuickShapesLibrary::Instance() {
    static const O2DQuickShapesLibrary library;
    return library;
}

O2DQuickShapesLibrary::O2DQuickShapesLibrary() {
    for (std::size_t type = 0; type < GetQuickShapeKinds().size(); ++type) {
        m_shapes.emplace_back(static_cast<int>(type));
    }
}

const O2DQuickShape* O2DQuickShapesLibrary::GetQuickShape(int type) const {
    return type >= 0 && type < GetNumQuickShapes() ? &m_shapes[static_cast<std::size_t>(type)] : nullptr;
}

std::unique_ptr<O2DQuickShape> O2DQuickShapesLibrary::CreateQuickShape(int type) const {
    const O2DQuickShape* shape = GetQuickShape(type);
    return shape ? shape->Clone() : nullptr;
}
