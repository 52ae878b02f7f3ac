// The pictures of one battle, copied side by side onto one large page, or a few. Figures and effects stand in
// front of each other in any order, and every change of page between two of them would cost a draw call.
// Each takes its room when it is first drawn; a sprite stays the same object, only its page and its place
// there change. Large pictures stay where they are.
#pragma once
#include <string_view>

#include "engine/draw/pages.h"

class SceneObject;
struct Sprite;

class SharedPages {
  public:
    // From now on whatever is drawn moves there; what was there before is dropped.
    static void Open();
    // All pictures return to their own pages.
    static void Close();
    static bool IsOpen();
    // For what comes in the fight and with its result: nearly every battle fills the first page by then, and
    // a new one takes the time of a frame.
    static void AddSpareRoom();

    // A picture, those below a folder, say those of a figure, or those that a tree shows now, also where it
    // is switched off: they will be drawn soon.
    static void Preload(const Sprite& sprite,
                        BackgroundLoading::Priority priority = BackgroundLoading::Priority::Soon);
    static void Preload(std::string_view folder);
    static void Preload(const SceneObject& tree,
                        BackgroundLoading::Priority priority = BackgroundLoading::Priority::Soon);
    // For a group of pages of which every battle shows another part, say "Effects": what has come stays for
    // the next battle. No battle waits for what it shows only later.
    static void PreloadGroup(std::string_view group, BackgroundLoading::Priority priority);

    // Between two battles all of that can be read again.
    static void DropPreloaded();

    // Whoever draws a picture calls this before he looks at its page. False: it is on its way, and nothing
    // can be drawn yet.
    static bool PreparePicture(const Sprite& sprite);

    // A place for a letter, so that texts and pictures need no change of page either; -1 when there is
    // none.
    static int ReserveLetter(int w, int h, int& x, int& y);
    // Changes whenever such places are lost.
    static int PlacesVersion();
    // Begins anew when the window has come late or has lost its pictures.
    static void Restart();
    // Goes on with what has arrived, beside the game or as long as the frame has time; or until all is done.
    static void PlaceArrived(bool waits = false);
    // Whether something has arrived that nobody has looked at yet, and that is needed as much, or more.
    static bool HasUnplaced(BackgroundLoading::Priority least);
};
