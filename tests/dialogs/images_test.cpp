// images_test.cpp: the pictures of a drawing in their dialog, how they are scanned, and how IMAGE places one.
#include "tests/dialogs/dialog_scene.h"

#include "database/drawing.h"
#include "database/image.h"
#include "dialogs/grid.h"
#include "foundation/handle.h"
#include "raster/scan.h"

#include <fstream>

namespace {

// Each test starts with a drawing that holds one picture, "wide", and drives the dialog in planned
// steps while its command runs. Numbers of buttons and fields belong to the dialog that is open:
// 106 deletes a picture in the list, but is a switch in the dialog for inserting, which 109 opens.
class ImagesTest : public DialogScene {
protected:
    QmDrawing& plan = *KwFromHandle<QmDrawing>(drawing, SignDrawing);
    // Members are made before the constructor's body runs, so both files exist when "wide" is
    // added there.
    const std::u16string wide = MakePicture("wide.bmp", 600, 300), small = MakePicture("small.bmp", 20, 40);

    ImagesTest() {
        Zoom();
        plan.images->AddFromFile({}, wide);
    }
    std::u16string GetPath(const char* name) const { return (engine.folder / name).u16string(); }
    std::u16string MakePicture(const char* name, int width, int height) const {
        CKwDib picture;
        picture.Create(width, height, 24);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                // A pixel is stored as blue, green, red. Red rises from left to right, being 127
                // in the middle of 600 pixels, and blue alternates between 0 and 200 in squares of
                // 20, so a picture that is turned or stretched shows it.
                picture.GetRow(y)[3 * x + 2] = static_cast<uint8_t>(255 * x / width);
                picture.GetRow(y)[3 * x] = static_cast<uint8_t>((x / 20 + y / 20) % 2 * 200);
            }
        picture.SaveBmp(GetPath(name));
        return GetPath(name);
    }
    void Open(std::vector<std::function<void()>> steps) {
        Plan(std::move(steps));
        qmWndExeCommand(window, 510, 0);
    }
    static CKwGrid& GetGrid() { return *static_cast<CKwGrid*>(Control::Find(GetDlgItem(GetDialog(), 101))); }
    QmDbImage* Find(const char16_t* name) const { return plan.images->FindByName(name); }
    // Gives the first entity of the model, so the model has to be empty before a picture is
    // placed.
    void* GetPlaced() const { return qmBlockGetFirstEnt(model); }
    std::string GetPlace(void* entity) const {
        char text[100];
        std::snprintf(text, sizeof text, "%g %g %g %g", Real(entity, 3552), Real(entity, 3553), Real(entity, 3556),
                      Real(entity, 3557));
        return text;
    }
    // Empties the list of questions, so the next call reports only what came later. Questions for
    // files are taken out as well but left out of the text.
    static std::u16string TakeMessages() {
        QUESTION question;
        std::u16string asked;
        while (DriveAsked(&question))
            if (question.kind == ASK_MESSAGE) (asked += question.text) += u'|';
        return asked;
    }
};

TEST_F(ImagesTest, AreAddedRenamedAndDeleted) {
    DriveAnswer(ASK_OPEN_FILE, 1, small.c_str());
    Open({[&] { PressButton(104); },
          [&] {
              SavePicture(GetDialog(), "images");
              EXPECT_EQ(plan.images->active, Find(u"small"));
              EXPECT_EQ(GetText(110), small);
              GetGrid().EditCell(0);
              // Press takes key codes, which for letters are those of the capitals. Without Shift
              // they still type "wide" in small letters.
              for (const char key : {'w', 'i', 'd', 'e'}) Press(std::toupper(key));
              Press(VK_RETURN);
          },
          [&] {
              EXPECT_TRUE(Find(u"small")) << "the other one has that name";
              // The refused name leaves "small" as it was, so it can be renamed once more, now to
              // a free name.
              GetGrid().EditCell(0);
              Press('X'), Press(VK_RETURN);
          },
          [&] { PressButton(901); }});
    ASSERT_TRUE(Find(u"x") && Find(u"wide"));

    void* const ref = qmBlockAddImageRef(model, Find(u"x"), 0, 0, 10, 10, 0);
    // Answers are used in the order given: the first press of 106 meets No and keeps the picture,
    // the second meets Yes and deletes it along with its reference.
    DriveAnswer(ASK_MESSAGE, IDNO, nullptr);
    DriveAnswer(ASK_MESSAGE, IDYES, nullptr);
    Open({[&] {
        PressButton(106);
        EXPECT_TRUE(Find(u"x"));
        PressButton(106);
        EXPECT_FALSE(Find(u"x"));
        PressButton(901);
    }});
    EXPECT_EQ(qmPropGetBool(ref, 3026), 1);
    EXPECT_EQ(TakeMessages(),
              u"The image is used,\ndelete all references?|The image is used,\ndelete all references?|");
}

TEST_F(ImagesTest, EmbeddedPixelsAreNeverLost) {
    Find(u"wide")->Embed();
    const std::u16string text = GetPath("text.bmp");
    std::ofstream(engine.folder / "text.bmp") << "no picture";
    DriveAnswer(ASK_OPEN_FILE, 1, text.c_str());
    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    // One file and one message are provided for both buttons. The file is no picture, so it is
    // refused with that message, and the embedded pixels have to stay.
    Open({[&] { PressButton(108), PressButton(107), PressButton(901); }});
    EXPECT_EQ(TakeMessages(), u"Can't open file\n" + text + u"|");
    // With the file gone, a width of 600 after loading can only come from the pixels saved in the
    // drawing.
    std::filesystem::remove(engine.folder / "wide.bmp");
    const std::u16string saved = GetPath("plan.qmd");
    ASSERT_EQ(qmDrwSave(drawing, saved.c_str(), 0, window), 1);
    ASSERT_EQ(qmDrwLoad(drawing, saved.c_str(), nullptr, window), 1);
    EXPECT_EQ(Int(Find(u"wide"), 1407), 600);

    // Another file takes their place.
    DriveAnswer(ASK_OPEN_FILE, 1, small.c_str());
    Open({[&] { PressButton(107), PressButton(901); }});
    // The new file is 20 pixels wide, and its pixels are not embedded, though those before it
    // were.
    EXPECT_EQ(Int(Find(u"wide"), 1407), 20);
    EXPECT_EQ(qmPropGetBool(Find(u"wide"), 1412), 0);
}

TEST_F(ImagesTest, ArePlacedWhereTheUserWants) {
    // Places a picture by way of the list and returns its position and size, or "none". A placed
    // one is undone to see that undoing works, then the model is cleared so that GetPlaced finds
    // the next one.
    const auto insert = [&](std::vector<std::function<void()>> steps) {
        steps.insert(steps.begin(), [&] { PressButton(109); });
        Open(std::move(steps));
        void* const placed = GetPlaced();
        const std::string place = placed ? GetPlace(placed) : "none";
        if (placed) {
            qmWndExeCommand(window, 304, 0);
            EXPECT_EQ(qmPropGetBool(placed, 3026), 1) << "undone";
            qmBlockClear(model, nullptr);
        }
        return place;
    };
    // The click that is wider than the picture gives its width, the other one its height.
    const auto accept = [&] { Press(VK_RETURN); };
    // The picture is twice as wide as high. From 20, 100 to 120, 80 it could be 100 wide or 20
    // high; the width gives the larger size, 100 by 50, and its lower edge lies at 100 - 50 = 20.
    // In the next case, 40 across and 50 down, the height gives the same size.
    EXPECT_EQ(insert({accept, [&] { Click(20, 100); }, [&] { Move(100, 90); },
                      [&] { SavePicture(hwnd, "image on its way"); }, [&] { Click(120, 80); }}),
              "20 20 100 50");
    EXPECT_EQ(insert({accept, [&] { Click(20, 100); }, [&] { Click(60, 50); }}), "20 20 100 50");
    EXPECT_EQ(insert({[&] {
                          // 600 pixels over a width of 100 are 6 for each unit, and 6 * 25.4 =
                          // 152.4.
                          EXPECT_EQ(GetText(111), u"152.4") << "as large as the last one";
                          PressButton(106), PressButton(110);
                          Type(107, u"7"), Type(108, u"8");
                          Type(111, u"0");
                          EXPECT_EQ(GetText(112), u"*");
                          Press(VK_RETURN);
                      },
                      [&] {
                          EXPECT_TRUE(GetDialog()) << "there is no such resolution";
                          // 254 / 25.4 makes 10 pixels for each unit, so 600 by 300 pixels become
                          // 60 by 30, placed at the typed 7, 8.
                          Type(111, u"254");
                          EXPECT_EQ(GetText(112), u"10.0");
                      },
                      [&] { SavePicture(GetDialog(), "insert image"), Press(VK_RETURN); }}),
              "7 8 60 30");
    EXPECT_EQ(insert({[&] { Press(VK_ESCAPE); }}), "none");
    // The dialog remembers both switches from the case before, so pressing them turns them back.
    // The picture waits for a click again, and the right click calls it off.
    EXPECT_EQ(insert({[&] { PressButton(106), PressButton(110), Press(VK_RETURN); }, [&] { RightClick(9, 9); }}),
              "none");
}

TEST_F(ImagesTest, ReferencesOutliveTheirPicture) {
    Open({[&] { PressButton(109); }, [&] { PressButton(106), PressButton(110), Press(VK_RETURN); }});
    void* const placed = GetPlaced();
    ASSERT_TRUE(placed);
    DriveAnswer(ASK_MESSAGE, IDYES, nullptr);
    Open({[&] { PressButton(106), PressButton(901); }});
    EXPECT_FALSE(Find(u"wide"));
    // Goes back and forth over the deletion, after which drawing, saving and loading have to cope
    // with a reference whose picture was deleted.
    for (const int command : {304, 305, 304}) qmWndExeCommand(window, command, 0);
    qmDrwRegenViews(drawing, 0);
    Rest();
    const std::u16string saved = GetPath("plan.qmd");
    EXPECT_EQ(qmDrwSave(drawing, saved.c_str(), 0, window), 1);
    EXPECT_EQ(qmDrwLoad(drawing, saved.c_str(), nullptr, window), 1);
}

TEST_F(ImagesTest, MayGoWhenTheHostHearsOfThem) {
    bool goes = false;
    engine.RecordEvents();
    // Deletes the active picture in the middle of whatever fired the event, so the commands may
    // not go on using it afterwards.
    engine.during = [&](const FiredEvent&) {
        if (goes && plan.images->GetActive()) plan.DeleteImage(*plan.images->GetActive());
    };
    Open({[&] { PressButton(109); },
          [&] {
              PressButton(106), PressButton(110);
              goes = true;
              Press(VK_RETURN);
          }});
    EXPECT_FALSE(Find(u"wide") || GetPlaced());
    for (const int button : {107, 108}) {
        // Stays off while the picture is added and the dialog opens, or an event from those would
        // delete it too early.
        goes = false;
        plan.images->AddFromFile({}, wide);
        Open({[&] {
                  goes = true;
                  PressButton(button);
              },
              [&] { Press(VK_ESCAPE); }});
        EXPECT_FALSE(Find(u"wide"));
    }
}

/* Scanning. */

/// A source with some pages, which has them as soon as it is enabled.
struct Source {
    static constexpr UINT WM_SCANNED = 0x8123;
    static inline int pages;
    static inline std::string protocol;

    static uint16_t Answer(ImgTwainIdentity*, ImgTwainIdentity*, uint32_t, uint16_t subject, uint16_t message,
                           void* data) {
        char text[20];
        std::snprintf(text, sizeof text, "%X.%X ", subject, message);
        // Events are left out, since their number depends on what messages happen to pass.
        if (subject != TwainEvent) protocol += text;
        // Being ready is told by a posted message. It comes back through the event branch below,
        // which answers that a picture is there.
        if (message == TwainEnable) PostMessageW(static_cast<ImgTwainInterface*>(data)->parent, WM_SCANNED, 0, 0);
        // Counts down once a page, and the 0 after the last one tells the program to stop asking.
        if (message == TwainEndTransfer) static_cast<ImgTwainPending*>(data)->count = static_cast<uint16_t>(--pages);
        if (subject == TwainEvent) {
            auto& event = *static_cast<ImgTwainEvent*>(data);
            if (event.message->message != WM_SCANNED) return TwainWasNotForSource;
            event.notice = TwainPictureReady;
            return TwainWasForSource;
        }
        if (subject != TwainPicture) return TwainSuccess;
        // As many pixels high as there are pages left.
        const BITMAPINFOHEADER format{sizeof format, 8, pages + 4, 1, 24, 0, 0, 0, 0, 0, 0};
        // Eight pixels of three bytes make rows of 24 bytes, which need no padding, and there is
        // room for 40 rows. The block is not freed here but handed over with the answer.
        const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, sizeof format + 24 * size_t{40});
        *static_cast<BITMAPINFOHEADER*>(GlobalLock(block)) = format;
        GlobalUnlock(block);
        *static_cast<HGLOBAL*>(data) = block;
        return TwainHasPicture;
    }
};

TEST_F(ImagesTest, AreScannedPageByPage) {
    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    Open({[&] { PressButton(105), PressButton(901); }});
    EXPECT_EQ(TakeMessages(), u"The file TWAIN_32.DLL is not found|");

    ImgOwnTwainEntry = Source::Answer;
    Source::pages = 3;
    // Four names for three pages: the second cannot be saved, as its folder does not exist, so
    // that page is asked for again and becomes "two".
    for (const char* name : {"one.bmp", "no folder/two.bmp", "two.bmp", "three.bmp"})
        DriveAnswer(ASK_SAVE_FILE, 1, GetPath(name).c_str());
    DriveAnswer(ASK_MESSAGE, IDOK, nullptr);
    Open({[&] { PressButton(105); }, [&] { PressButton(901); }});
    EXPECT_EQ(TakeMessages(), u"Can't save file\n" + GetPath("no folder/two.bmp") + u"|");
    // The three pages and "wide".
    EXPECT_EQ(plan.images->GetCount(), 4u);
    // The first page is made with 3 left, so it is 3 + 4 = 7 high, the next ones 6 and 5. This
    // shows that no page was mixed up or taken twice.
    int rows = 7;
    for (const char16_t* name : {u"one", u"two", u"three"}) {
        ASSERT_TRUE(Find(name));
        EXPECT_EQ(Int(Find(name), 1408), rows--);
    }
    // Subject and message of each call in hexadecimal. The pair 104.1 5.701 stands there once for
    // each of the three pages. It is compared before the later scans add to it.
    EXPECT_EQ(Source::protocol, "4.301 3.3 3.403 3.401 9.502 104.1 5.701 104.1 5.701 104.1 5.701 9.501 3.402 4.302 ");

    // Who has no name for it has thought better of it.
    Source::pages = 1;
    // No name is provided for saving, so the page is dropped and the count stays at 4.
    Open({[&] { PressButton(105); }, [&] { PressButton(901); }});
    EXPECT_EQ(plan.images->GetCount(), 4u);

    Source::pages = 1;
    DriveAnswer(ASK_SAVE_FILE, 1, GetPath("one.png").c_str());
    Open({[&] { PressButton(105); }, [&] { PressButton(901); }});
    EXPECT_TRUE(Find(u"one 2")) << "one.bmp has the name";
    // The entry is global and would otherwise serve later tests too.
    ImgOwnTwainEntry = nullptr;
}

}  // namespace
