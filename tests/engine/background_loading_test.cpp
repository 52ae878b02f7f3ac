/*
 * Checks what BackgroundLoading::Load promises its callers: the answer comes through a callback
 * during WaitForAll, not within the call, and requests for the same file share one loading and one
 * result. A missing file is answered too, with an empty pointer.
 */
#include "engine/core/background_loading.h"

#include <gtest/gtest.h>

#include "engine/core/app.h"
#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/draw/draw.h"
#include "engine/draw/pages.h"

using Parcels = std::vector<std::shared_ptr<const BackgroundLoading::LoadedFile>>;

TEST(Arrivals, WhatIsAskedForComesOnceToEverybodyAndNeverWithinTheCall) {
    const std::string page = Pages::FileOf(Sprite::Find("UI/panel")->page),
                      list = Content::folder + "/sounds/sounds.txt";
    Parcels pictures, texts;
    // Makes a callback that holds its vector by reference, so the vector has to live until
    // WaitForAll has delivered.
    auto into = [](Parcels& parcels) { return [&parcels](auto parcel) { parcels.push_back(parcel); }; };
    BackgroundLoading::Load(page, BackgroundLoading::Kind::Picture, BackgroundLoading::Priority::Later,
                            into(pictures));
    BackgroundLoading::Load(page, BackgroundLoading::Kind::Picture, BackgroundLoading::Priority::Now,
                            into(pictures));
    BackgroundLoading::Load(list, BackgroundLoading::Kind::Bytes, BackgroundLoading::Priority::Soon,
                            into(texts));
    EXPECT_TRUE(pictures.empty() && texts.empty());
    // Three requests, but two files: the second request for the page joins the first, though its
    // priority differs.
    EXPECT_EQ(BackgroundLoading::CountLoading(), 2);
    BackgroundLoading::WaitForAll();

    ASSERT_EQ(pictures.size(), 2u);
    ASSERT_TRUE(pictures[0]);
    // Compares the pointers, so both callers hold the very same parcel and not two equal copies.
    EXPECT_EQ(pictures[0], pictures[1]);
    // A picture arrives decoded, with four bytes for a pixel.
    EXPECT_EQ(pictures[0]->bytes.size(), static_cast<size_t>(pictures[0]->w * pictures[0]->h * 4));
    ASSERT_EQ(texts.size(), 1u);
    EXPECT_EQ(std::string(texts[0]->bytes.begin(), texts[0]->bytes.end()),
              Content::Read("sounds/sounds.txt"));
}

TEST(Arrivals, WhoAskedIsToldThatAFileIsMissing) {
    int answers = 0;
    BackgroundLoading::Load("nowhere.qoi", BackgroundLoading::Kind::Picture, BackgroundLoading::Priority::Now,
                            [&](auto parcel) {
                                EXPECT_FALSE(parcel);
                                ++answers;
                            });
    BackgroundLoading::WaitForAll();
    EXPECT_EQ(answers, 1);
}
