// The pictures of one battle, copied side by side onto one large page, or a few. Figures and effects stand in
// front of each other in any order, and every change of page between two of them would cost a draw call.
// A sprite stays the same object; only its page and its place there change.
#pragma once
#include <string_view>
#include <vector>

class SceneObject;
struct Sprite;

class SharedPages {
  public:
    // From now on pictures are collected; whatever was collected before is dropped.
    static void Open();
    // All pictures return to their own pages.
    static void Close();
    // The pictures below a folder, say those of a figure. Does nothing while closed.
    static void Add(std::string_view folder);
    // For a folder of which a battle shows only a part, say "Effects": its pictures are read now, but each
    // takes its room only when it is first drawn.
    static void KeepReady(std::string_view folder);
    // Whoever draws a picture calls this before he looks at its page.
    static void Bring(const Sprite& sprite);
    // What the images and sprite renderers of a tree show now, also those that are switched off.
    static void Add(const SceneObject& tree);
    // Whether pictures are being collected and this one is not among them.
    static bool Lacks(const Sprite& sprite);
    // A place for a letter, so that texts and pictures need no change of page either; -1 when there is none.
    static int ReserveLetter(int w, int h, int& x, int& y);
    // Changes whenever such places are lost.
    static int Round();
    // Copies everything anew when the window has come late, or has lost its pictures.
    static void StartFrame();

  private:
    static void Want(const std::vector<const Sprite*>& sprites);
};
