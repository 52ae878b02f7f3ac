/*
 * Draws one clip of a skeleton as a sheet of twelve moments, in two rows of six, and saves it as a
 * PNG. Each worn part is rendered alone from the same drawing and becomes a texture; for each
 * moment the skeleton gives the parts' poses, by which they are placed, scaled and turned. Unknown
 * palettes and clips end it with an exception.
 */
#include <SDL_image.h>
#include <fmt/format.h>

#include <stdexcept>

#include "picture.h"
#include "puppet.h"

namespace fs = std::filesystem;

void DrawStrip(const fs::path& content, const fs::path& cache, const std::string& skeletonName,
               const std::string& paletteName, const std::string& clipName, const fs::path& output) {
    const Puppet puppet = ReadPuppet(content, skeletonName);
    const Skeleton& skeleton = puppet.skeleton;
    const auto* palette = skeleton.FindPalette(paletteName);
    if (!palette)
        throw std::runtime_error(fmt::format("{} has no palette \"{}\"", skeletonName, paletteName));
    const auto* play = skeleton.Find(clipName, palette);
    if (!play) throw std::runtime_error(fmt::format("{} has no clip \"{}\"", skeletonName, clipName));
    const Skeleton::Clip& clip = skeleton.clips[play->clip];

    // Parts that are not worn stay in the list as null. Pictures, pivots, textures and poses all
    // go by the same index, so none may be left out.
    const auto worn = puppet.Worn(*palette);
    std::vector<Picture> parts(worn.size());
    std::vector<Skeleton::Point> pivots(worn.size());
    int width = 0, height = 0;
    for (size_t i = 0; i < worn.size(); i++) {
        if (!worn[i]) continue;
        parts[i].name = worn[i]->id;
        parts[i].source = puppet.drawing;
        parts[i].style = puppet.Style(*palette, {worn[i]});
        Render(parts[i], cache);
        pivots[i] = worn[i]->pivot;
        width = parts[i].canvasWidth, height = parts[i].canvasHeight;
    }

    constexpr int kMoments = 12;
    const int margin = width / 5;
    width += 2 * margin, height += margin;
    Surface strip = NewSurface(width * 6, height * 2);
    SDL_FillRect(strip.get(), nullptr, SDL_MapRGB(strip->format, 0xE6, 0xC7, 0x8F));
    std::unique_ptr<SDL_Renderer, void (*)(SDL_Renderer*)> renderer(SDL_CreateSoftwareRenderer(strip.get()),
                                                                    SDL_DestroyRenderer);
    // SDL reads this hint when a texture is made, so it has to be set before the loop below.
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    std::vector<std::unique_ptr<SDL_Texture, void (*)(SDL_Texture*)>> textures;
    for (auto& part : parts) {
        // Render leaves the pixels in a mode that copies them. The texture takes over the
        // surface's mode, and without this a part's clear pixels would wipe out the parts beneath.
        if (part.pixels) SDL_SetSurfaceBlendMode(part.pixels.get(), SDL_BLENDMODE_BLEND);
        textures.emplace_back(
            part.pixels ? SDL_CreateTextureFromSurface(renderer.get(), part.pixels.get()) : nullptr,
            SDL_DestroyTexture);
    }
    std::vector<Skeleton::Pose> poses;
    for (int moment = 0; moment < kMoments; moment++) {
        // A loop's end is its beginning, so it is not drawn twice: a length of 2.4 gives steps of
        // 0.2 up to 2.2. Any other clip is divided by 11, and its last picture shows its very end.
        const float time = clip.length * moment / (clip.loop ? kMoments : kMoments - 1);
        skeleton.At(clip, time, pivots, puppet.foot, poses);
        const float left = float(moment % 6 * width + margin), top = float(moment / 6 * height + margin / 2);
        for (size_t i = 0; i < parts.size(); i++) {
            if (!textures[i]) continue;
            const auto& pose = poses[i];
            // The pivot within the trimmed picture, at its drawn size. With pivot 50, offset 30
            // and scale 2 it is 40; a pose at 100 then puts the left edge at 60, and the pivot
            // itself at 100.
            const SDL_FPoint center{(pivots[i].x - parts[i].offsetX) * pose.scale,
                                    (pivots[i].y - parts[i].offsetY) * pose.scale};
            const SDL_FRect place{left + pose.x - center.x, top + pose.y - center.y,
                                  parts[i].pixels->w * pose.scale, parts[i].pixels->h * pose.scale};
            SDL_RenderCopyExF(renderer.get(), textures[i].get(), nullptr, &place, pose.angle, &center,
                              SDL_FLIP_NONE);
        }
    }
    // Carries out what the renderer may still have queued; the surface is complete only after
    // this.
    SDL_RenderPresent(renderer.get());
    if (IMG_SavePNG(strip.get(), output.c_str()) != 0) throw std::runtime_error(IMG_GetError());
}
