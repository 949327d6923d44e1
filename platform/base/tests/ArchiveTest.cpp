#include "platform/base/Archive.h"
#include "platform/base/File.h"
#include "platform/base/Rect.h"

#include <gtest/gtest.h>

#include <functional>

class ShelfItem : public CObject { // abstract
    DECLARE_SERIAL(ShelfItem)
public:
    virtual int Weight() const = 0;
};
IMPLEMENT_SERIAL(ShelfItem, CObject, 1)

class Box : public ShelfItem {
    DECLARE_SERIAL(Box)
public:
    int Weight() const override { return 1; }
    void Serialize(CArchive& archive) override {
        if (archive.IsStoring()) {
            archive << left << right;
        } else {
            schema = archive.GetObjectSchema();
            archive >> left >> right;
            EXPECT_EQ(archive.GetObjectSchema(), schema); // whatever stood inside
        }
    }
    ShelfItem* left = nullptr;
    Box* right = nullptr;
    UINT schema = 0;
};
IMPLEMENT_SERIAL(Box, ShelfItem, 7 | CRuntimeClass::Versionable)

class Book : public CObject {
    DECLARE_SERIAL(Book)
};
IMPLEMENT_SERIAL_AS(Book, CObject, 3, "Library::Book")

namespace {

using Bytes = std::vector<int>;

Bytes Stored(const std::function<void(CArchive&)>& write) {
    CSharedFile file;
    CArchive archive(&file, CArchive::store);
    write(archive);
    archive.Close();
    std::vector<BYTE> bytes(file.GetLength());
    file.SeekToBegin();
    file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
    return Bytes(bytes.begin(), bytes.end());
}

void Load(const Bytes& bytes, const std::function<void(CArchive&)>& read) {
    CSharedFile file;
    const std::vector<BYTE> raw(bytes.begin(), bytes.end());
    file.Write(raw.data(), static_cast<UINT>(raw.size()));
    file.SeekToBegin();
    CArchive archive(&file, CArchive::load);
    read(archive);
}

int CauseOf(const std::function<void()>& action) {
    try {
        action();
    } catch (CArchiveException* e) {
        const int cause = e->m_cause;
        e->Delete();
        return cause;
    }
    return CArchiveException::none;
}

TEST(Archive, StoresNumbersAndRecords) {
    const Bytes bytes = Stored([](CArchive& archive) {
        archive << true << BYTE{2} << SHORT{-2} << std::int32_t{1} << std::int64_t{2} << 1.0f << -0.5;
        archive << GUID{0x01020304, 0x0506, 0x0708, {9, 10}} << CRect(1, 2, 3, 4);
    });
    EXPECT_EQ(bytes, (Bytes{1, 2, 0xFE, 0xFF, 1, 0, 0,    0,    2, 0, 0, 0, 0, 0, 0, 0, 0, 0,  0x80, 0x3F,
                            0, 0, 0,    0,    0, 0, 0xE0, 0xBF, 4, 3, 2, 1, 6, 5, 8, 7, 9, 10, 0,    0,
                            0, 0, 0,    0,    1, 0, 0,    0,    2, 0, 0, 0, 3, 0, 0, 0, 4, 0,  0,    0}));
    Load(bytes, [](CArchive& archive) {
        bool flag = false;
        BYTE byte = 0;
        SHORT word = 0;
        std::int32_t small = 0;
        std::int64_t big = 0;
        float single = 0;
        double real = 0;
        GUID guid;
        CRect rect;
        archive >> flag >> byte >> word >> small >> big >> single >> real >> guid >> rect;
        EXPECT_TRUE(flag && byte == 2 && word == -2 && small == 1 && big == 2 && single == 1 && real == -0.5);
        EXPECT_EQ(guid.Data4[1], 10);
        EXPECT_EQ(rect, CRect(1, 2, 3, 4));
        EXPECT_EQ(archive.Read(&byte, 1), 0u);
        EXPECT_EQ(CauseOf([&] { archive >> byte; }), CArchiveException::endOfFile);
        EXPECT_EQ(CauseOf([&] { archive << byte; }), CArchiveException::readOnly);
    });
}

TEST(Archive, StoresTexts) {
    EXPECT_EQ(Stored([](CArchive& archive) { archive << CString(); }), (Bytes{0xFF, 0xFE, 0xFF, 0}));
    EXPECT_EQ(Stored([](CArchive& archive) { archive << CString(u"a\u20AC") << std::string_view("ab"); }),
              (Bytes{0xFF, 0xFE, 0xFF, 2, 'a', 0, 0xAC, 0x20, 2, 'a', 'b'}));
    for (const int length : {254, 255, 0xFFFD, 0xFFFE, 0xFFFF, 200'000}) {
        const CString text(u'x', length);
        const Bytes bytes = Stored([&](CArchive& archive) { archive << text << std::string_view(text.ToUtf8()); });
        const int prefix = length < 255 ? 1 : length < 0xFFFE ? 3 : 7;
        EXPECT_EQ(bytes.size(), 3u + 2 * prefix + 3 * length);
        Load(bytes, [&](CArchive& archive) {
            std::string narrow;
            CString wide;
            archive >> narrow >> wide; // each reader takes the other's form
            EXPECT_EQ(CString::FromUtf8(narrow), text);
            EXPECT_EQ(wide, text);
        });
    }
}

TEST(Archive, StoresObjectsOnceWithTheirClass) {
    Box first, second;
    first.left = &second;
    second.left = &first; // a cycle
    second.right = &second;
    const Bytes bytes = Stored([&](CArchive& archive) { archive << &first << &second; });
    EXPECT_EQ(bytes, (Bytes{0xFF, 0xFF, 7, 0, 3, 0, 'B', 'o', 'x', // class 1, object 2
                            1, 0x80,                               // object 3 of class 1
                            2, 0, 3, 0,                            // its two links
                            0, 0,                                  // the first one's right link
                            3, 0}));
    Load(bytes, [](CArchive& archive) {
        Box *a = nullptr, *b = nullptr;
        archive >> a >> b;
        ASSERT_TRUE(a && b);
        EXPECT_TRUE(a->left == b && !a->right && b->left == a && b->right == b);
        EXPECT_EQ(a->schema, 7u);
        delete a;
        delete b;
    });
}

TEST(Archive, RefusesWhatIsNoObjectOfTheClass) {
    const auto causeOf = [](const Bytes& bytes) {
        return CauseOf([&] {
            Load(bytes, [](CArchive& archive) {
                ShelfItem* item = nullptr;
                archive >> item;
            });
        });
    };
    const Book book;
    EXPECT_EQ(causeOf(Stored([&](CArchive& archive) { archive << &book; })), CArchiveException::badClass);
    EXPECT_EQ(causeOf({0xFF, 0xFF, 7, 0, 3, 0, 'F', 'o', 'x'}), CArchiveException::badClass);
    EXPECT_EQ(causeOf({0xFF, 0xFF, 1, 0, 9, 0, 'S', 'h', 'e', 'l', 'f', 'I', 't', 'e', 'm'}),
              CArchiveException::badClass); // abstract
    EXPECT_EQ(causeOf({0xFF, 0xFF, 7, 0, 255, 255}), CArchiveException::badClass);
    EXPECT_EQ(causeOf({0xFF, 0xFF, 7, 0, 3, 0, 'B', 'o', 'x', 1, 0}), CArchiveException::badClass); // a class as object
    EXPECT_EQ(causeOf({0xFF, 0xFF, 7, 0, 3, 0, 'B', 'o', 'x', 2, 0x80}), CArchiveException::badClass); // the reverse
    EXPECT_EQ(causeOf({9, 0}), CArchiveException::badIndex);
    EXPECT_EQ(causeOf({0xFF, 0x7F, 9, 0, 0, 0x80}), CArchiveException::badIndex);
    Bytes endless = {0xFF, 0xFF, 7, 0, 3, 0, 'B', 'o', 'x'};
    for (int i = 0; i < 100'000; ++i) {
        endless.insert(endless.end(), {1, 0x80});
    }
    EXPECT_EQ(causeOf(endless), CArchiveException::genericException);
}

TEST(Archive, ReadsTheSchemaThatWasStored) {
    Load({0xFF, 0xFF, 5, 0, 3, 0, 'B', 'o', 'x', 0, 0, 0, 0}, [](CArchive& archive) {
        Box* box = nullptr;
        archive >> box;
        EXPECT_EQ(box->schema, 5u);
        delete box;
    });
    EXPECT_EQ(CauseOf([] {
                  Load({0xFF, 0xFF, 4, 0, 13, 0, 'L', 'i', 'b', 'r', 'a', 'r', 'y', ':', ':', 'B', 'o', 'o', 'k'},
                       [](CArchive& archive) { archive.ReadObject(RUNTIME_CLASS(Book)); });
              }),
              CArchiveException::badSchema);
}

TEST(Archive, CountsMustFitIntoTheRestOfTheFile) {
    Load(Bytes(1000, 0), [](CArchive& archive) {
        std::int64_t read = 0;
        archive >> read;
        archive.CheckCount(248, 4);
        EXPECT_EQ(CauseOf([&] { archive.CheckCount(249, 4); }), CArchiveException::endOfFile);
        EXPECT_EQ(CauseOf([&] { archive.CheckCount(~0ull, 8); }), CArchiveException::endOfFile);
    });
}

} // namespace
