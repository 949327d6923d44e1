#include "platform/base/File.h"
#include "platform/kernel/PtrMap.h"
#include "platform/kernel/RefCount.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

class Note : public CPersist, public Kernel::CRefCount {
public:
    void Serialize(CArchive& archive) override {
        if (archive.IsStoring()) {
            archive << BYTE{9} << next;
        } else {
            BYTE mark = 0;
            archive >> mark >> next;
        }
    }
    Note* next = nullptr;
};
const Persist::Class<Note> enteredNote{"class Music::Note", "Note"};

class Rest : public CPersist {};
const Persist::Class<Rest> enteredRest{"class Music::Rest", "Rest"};

} // namespace

// Old files name it by its run-time class.
class Chord : public CObject, public CPersist {
    DECLARE_SERIAL(Chord)
public:
    void Serialize(CArchive&) override {}
};
IMPLEMENT_SERIAL(Chord, CObject, 1)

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

// The cause of the archive's exception, or 0.
int Load(const Bytes& bytes, const std::function<void(CArchive&)>& read) {
    CSharedFile file;
    const std::vector<BYTE> raw(bytes.begin(), bytes.end());
    file.Write(raw.data(), static_cast<UINT>(raw.size()));
    file.SeekToBegin();
    CArchive archive(&file, CArchive::load);
    try {
        read(archive);
    } catch (CArchiveException* e) {
        const int cause = e->m_cause;
        e->Delete();
        return cause;
    }
    return 0;
}

int LoadNote(const Bytes& bytes) {
    return Load(bytes, [](CArchive& archive) {
        Note* note = nullptr;
        archive >> note;
    });
}

const Bytes NoteName = {17, 'c', 'l', 'a', 's', 's', ' ', 'M', 'u', 's', 'i', 'c', ':', ':', 'N', 'o', 't', 'e'};

Bytes operator+(Bytes a, const Bytes& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

TEST(Persist, StoresAnObjectOnceAndRefersBackToIt) {
    Note first, second;
    first.next = &second;
    second.next = &first;
    const Bytes null = {0, 0x80, 0, 0, 0, 0};
    const Bytes newObject = Bytes{0, 0x80, 0xFF, 0xFF, 0xFF, 0xFF} + NoteName;
    const Bytes bytes = Stored([&](CArchive& archive) {
        const Persist::CPtrMapsSession session(archive);
        archive << static_cast<const Note*>(nullptr) << &first;
        const Persist::CPtrMapsSession inner(archive);    // knows what the outer one knows
        archive << static_cast<const CPersist*>(&second); // by another of its types
    });
    const Bytes expected = null + newObject + Bytes{1, 0, 0, 0, 9} + newObject + Bytes{2, 0, 0, 0, 9} +
                           Bytes{0, 0x80, 1, 0, 0, 0} + Bytes{0, 0x80, 2, 0, 0, 0};
    EXPECT_EQ(bytes, expected);

    EXPECT_EQ(Load(bytes,
                   [](CArchive& archive) {
                       Kernel::CPtr<Note> none, a, b;
                       archive >> none >> a >> b;
                       EXPECT_FALSE(none);
                       EXPECT_TRUE(a && a->next == b.Get() && b->next == a.Get());
                   }),
              0);
}

TEST(Persist, ASessionStartsAfresh) {
    Note note;
    const auto once = [&](CArchive& archive) {
        const Persist::CPtrMapsSession session(archive);
        archive << &note;
    };
    const Bytes bytes = Stored(once);
    EXPECT_EQ(Stored([&](CArchive& archive) { once(archive), once(archive); }), bytes + bytes);
}

// Whatever a damaged file refers to: nothing leads to an object that has been thrown away.
TEST(Persist, UnsharedObjectsAreKnownToNobody) {
    Note first, second;
    const Bytes both = Stored([&](CArchive& archive) {
        const Persist::CPtrMapsSession session(archive);
        archive << &first << &second;
    });
    for (const int reference : {1, 2}) {
        EXPECT_EQ(Load(both + Bytes{0, 0x80, reference, 0, 0, 0},
                       [](CArchive& archive) {
                           const Persist::CPtrMapsSession session(archive);
                           {
                               const Persist::CUnsharedObjects unshared(archive);
                               Persist::ReadNewPointer(archive);
                           }
                           const std::unique_ptr<CPersist> kept = Persist::ReadNewPointer(archive);
                           CPersist* referred = nullptr;
                           archive >> referred;
                           EXPECT_EQ(referred, kept.get());
                       }),
                  reference == 1 ? CArchiveException::genericException : 0);
    }
}

TEST(Persist, RefusesDamagedReferences) {
    const Bytes newObject = {0, 0x80, 0xFF, 0xFF, 0xFF, 0xFF};
    const Bytes rest = Stored([](CArchive& archive) {
        const Rest object;
        archive << &object;
    });
    EXPECT_EQ(LoadNote(rest), CArchiveException::badClass); // an object of another class
    EXPECT_EQ(LoadNote(newObject + (Bytes{3, 'x', 'y', 'z', 1, 0, 0, 0})), CArchiveException::genericException);
    EXPECT_EQ(LoadNote({0, 0x80, 5, 0, 0, 0}), CArchiveException::genericException);
    EXPECT_EQ(LoadNote(newObject + NoteName + Bytes{1, 0}), CArchiveException::endOfFile);
    Bytes endless;
    for (int i = 0; i < 5'000; ++i) {
        for (const Bytes& part : {newObject, NoteName, Bytes{1, 0, 0, 0, 9}}) {
            endless.insert(endless.end(), part.begin(), part.end());
        }
    }
    EXPECT_EQ(LoadNote(endless), CArchiveException::genericException);
}

TEST(Persist, ReadsOlderRecordsInPlaceOfReferences) {
    const Bytes note = {0xFF, 0xFF, 0, 0, 4, 0, 'N', 'o', 't', 'e', 9}; // class 1, object 2
    EXPECT_EQ(Load(note + Bytes{1, 0x80, 9, 2, 0, 0, 0},                // object 3 refers to 2; null
                   [](CArchive& archive) {
                       Note *first = nullptr, *null = nullptr;
                       archive >> first >> null;
                       ASSERT_TRUE(first && first->next);
                       EXPECT_EQ(first->next->next, first);
                       EXPECT_FALSE(null);
                       delete first->next;
                       delete first;
                   }),
              0);
    EXPECT_EQ(Load({0xFF, 0xFF, 1, 0, 5, 0, 'C', 'h', 'o', 'r', 'd'},
                   [](CArchive& archive) {
                       const std::unique_ptr<CPersist> chord(Persist::ReadPointer(archive));
                       EXPECT_TRUE(dynamic_cast<Chord*>(chord.get()));
                   }),
              0);
    // This word opens a reference as long as there is no such object.
    EXPECT_EQ(LoadNote({0xFE, 0x7F, 0, 0, 0, 0}), 0);
    EXPECT_EQ(LoadNote({0xFF, 0xFF, 1, 0, 3, 0, 'F', 'o', 'x'}), CArchiveException::badClass);
    EXPECT_EQ(LoadNote(note + Bytes{1, 0}), CArchiveException::badClass);    // a class as object
    EXPECT_EQ(LoadNote(note + Bytes{2, 0x80}), CArchiveException::badClass); // an object as class
    EXPECT_EQ(LoadNote({7, 0}), CArchiveException::badIndex);
}

} // namespace
