/*
 * Draws the cursors that the system doesn't provide from pictures made of text. GetCursorImage
 * looks up the shape in the table, Draw turns the characters into pixels and adds a badge if one
 * is wanted, and the result is kept in a static map. Later calls for the same look share that
 * image, so it is constant.
 */
#include "Canvas/UI/CursorImages.h"

#include "Canvas/UI/CursorShape.h"

#include <algorithm>
#include <map>
#include <optional>
#include <span>
#include <string_view>

namespace UI {

namespace {

// '#' is black, a space transparent, all else white.
// clang-format off
constexpr const char* magnifierPlus[] = {
    "  .......",
    " ..#####..",
    "..#.....#..",
    ".#...#...#.",
    ".#...#...#.",
    ".#.#####.#.",
    ".#...#...#.",
    ".#...#...#.",
    "..#.....#...",
    " ..#####.##..",
    "  .......###..",
    "        ..###..",
    "         ..###..",
    "          ..###..",
    "           ..###.",
    "            ..#..",
    "             ...",
};

constexpr const char* magnifierMinus[] = {
    "  .......",
    " ..#####..",
    "..#.....#..",
    ".#.......#.",
    ".#.......#.",
    ".#.#####.#.",
    ".#.......#.",
    ".#.......#.",
    "..#.....#...",
    " ..#####.##..",
    "  .......###..",
    "        ..###..",
    "         ..###..",
    "          ..###..",
    "           ..###.",
    "            ..#..",
    "             ...",
};

// Its hot spot (4, 7) is the middle of the stem: the fifth column and the eighth of 15 rows.
constexpr const char* verticalBeam[] = {
    ".........",
    ".###.###.",
    "....#....",
    "   .#.",
    "   .#.",
    "   .#.",
    "   .#.",
    "   .#.",
    "   .#.",
    "   .#.",
    "   .#.",
    "   .#.",
    "....#....",
    ".###.###.",
    ".........",
};

constexpr const char* horizontalBeam[] = {
    "...         ...",
    ".#.         .#.",
    ".#...........#.",
    "..###########..",
    ".#...........#.",
    ".#.         .#.",
    "...         ...",
};

// The hot spot (6, 7) is the white pixel where the arms would meet, so the cross doesn't cover its
// target with black.
constexpr const char* thinCross[] = {
    "     ...",
    "     .#.",
    "     .#.",
    "     .#.",
    "     .#.",
    "     .#.",
    "......#......",
    ".#####.#####.",
    "......#......",
    "     .#.",
    "     .#.",
    "     .#.",
    "     .#.",
    "     .#.",
    "     ...",
};

// The dots fill the hand with white. Unlike the other pictures, this one has no white rim around
// its black outline.
constexpr const char* openHand[] = {
    "       ##",
    "   ## #..###",
    "  #..##..#..#",
    "  #..##..#..# #",
    "   #..#..#..##.#",
    "   #..#..#..#..#",
    " ## #.......#..#",
    "#..##..........#",
    "#...#.........#",
    " #............#",
    "  #...........#",
    "  #..........#",
    "   #.........#",
    "    #.......#",
    "     #......#",
    "     #......#",
};

constexpr const char* lasso[] = {
    "#..",
    ".#..",
    "..#..",
    " ..#............",
    "  ..#..########...",
    "   ..##........##..",
    "   .##..      ..##.",
    "   .#..        ..#.",
    "   .#.          .#.",
    "   .#..        ..#.",
    "   .##..      ..##.",
    "   ..##........##..",
    "    .##########...",
    "    .###........",
    "    ..#..",
    "     ..#.",
    "     ..#.",
    "    ..#..",
    "    .#..",
    "    .#..",
    "    ..#..",
    "     ..#.",
    "      ...",
};

constexpr const char* wand[] = {
    "      ...",
    "      .#.",
    "   ....#....",
    "   .#..#..#.",
    "   ..#.#.#..",
    " .............",
    " .####. .####.",
    " .............",
    "   ..#.#.#..",
    "   .#..#..#...",
    "   ....#...##..",
    "      .#. ..##..",
    "      ...  ..##..",
    "            ..##..",
    "             ..##..",
    "              ..##.",
    "               ....",
};

// clang-format on

struct Picture {
    // The key of the table. The search takes the first match, so a second entry for the same shape
    // would never be used.
    CursorShape shape;
    // Must hold all rows, and the badge too unless rowsForBadge makes room for it. Parts that the
    // rows don't reach stay transparent.
    Size size;
    Point hotSpot;
    std::span<const char* const> rows;
    // The top left corner of the badge; without it the shape is shown without one. The badge
    // covers 6 by 6 pixels with its shadow.
    std::optional<Point> badgePlace;
    // The lasso's badge starts at row 19 and ends at row 24, which takes 25 rows, two more than
    // its 23. The wand's ends at row 17 and fits into its 18.
    int rowsForBadge; // by which a badge makes the picture taller
};

constexpr Size standardSize{32, 32};

constexpr Picture pictures[] = {
    {CursorShape::Blank, standardSize, {0, 0}, {}, {}, 0},
    {CursorShape::HBeam, standardSize, {8, 3}, {}, {}, 0},
    {CursorShape::ZoomIn, standardSize, {5, 5}, magnifierPlus, {}, 0},
    {CursorShape::ZoomOut, standardSize, {5, 5}, magnifierMinus, {}, 0},
    {CursorShape::CustomIBeam, standardSize, {4, 7}, verticalBeam, Point{8, 8}, 0},
    {CursorShape::CustomHBeam, standardSize, {7, 3}, horizontalBeam, Point{10, 10}, 0},
    {CursorShape::CustomCross, standardSize, {6, 7}, thinCross, Point{10, 10}, 0},
    {CursorShape::HandGrabOpen, standardSize, {8, 3}, openHand, {}, 0},
    {CursorShape::Lasso, {19, 23}, {0, 0}, lasso, Point{12, 19}, 2},
    {CursorShape::MagicWand, {19, 18}, {7, 6}, wand, Point{0, 12}, 0},
};

constexpr std::uint32_t black = 0xFF000000, white = 0xFFFFFFFF;

// Pixels are stored row by row, so (3, 2) in an image 32 wide has index 67. The point must lie
// inside the image, as it isn't checked here.
void SetPixel(CustomCursorResource& image, int x, int y, std::uint32_t color) {
    image.pixels[static_cast<std::size_t>(y * image.width + x)] = color;
}

// White, with a black shadow below and to the right.
void DrawBadge(CustomCursorResource& image, Point place, Cursor::Badge badge) {
    constexpr int length = 5, middle = 2;
    const auto isMark = [&](int x, int y) {
        // The limits matter because the loops below also ask for -1 and for 5. Without them the
        // bar would be too long.
        return x >= 0 && x < length && y >= 0 && y < length &&
               (y == middle || (x == middle && badge == Cursor::Badge::Plus));
    };
    // Runs one step beyond the mark to make room for the shadow, which is the mark moved by (1,
    // 1). A minus fills (0, 2) to (4, 2) in white and (1, 3) to (5, 3) in black. Where both meet
    // in a plus, white wins.
    for (int y = 0; y <= length; ++y)
        for (int x = 0; x <= length; ++x)
            if (isMark(x, y) || isMark(x - 1, y - 1))
                SetPixel(image, place.m_x + x, place.m_y + y, isMark(x, y) ? white : black);
}

std::shared_ptr<const CustomCursorResource> Draw(const Picture& picture, Cursor::Badge badge) {
    auto image = std::make_shared<CustomCursorResource>();
    image->width = picture.size.m_xWidth;
    image->height = picture.size.m_yHeight + (badge != Cursor::Badge::None ? picture.rowsForBadge : 0);
    image->hotSpot = picture.hotSpot;
    // New elements are zero, which is fully transparent, so blanks in the rows need no drawing.
    image->pixels.resize(static_cast<std::size_t>(image->width * image->height));
    for (int y = 0; y < static_cast<int>(picture.rows.size()); ++y) {
        const std::string_view row = picture.rows[static_cast<std::size_t>(y)];
        for (int x = 0; x < static_cast<int>(row.size()); ++x)
            if (const char ink = row[static_cast<std::size_t>(x)]; ink != ' ')
                SetPixel(*image, x, y, ink == '#' ? black : white);
    }
    // Relies on GetCursorImage, which passes a badge only for pictures that have a place for it.
    if (badge != Cursor::Badge::None)
        DrawBadge(*image, *picture.badgePlace, badge);
    return image;
}

} // namespace

std::shared_ptr<const CustomCursorResource> GetCursorImage(CursorShape shape, Cursor::Badge badge) {
    static std::map<std::pair<CursorShape, Cursor::Badge>, std::shared_ptr<const CustomCursorResource>>
        images;
    // Comes before the map is touched, so a shape without a picture gives null and leaves no entry
    // behind.
    const auto* picture = std::find_if(std::begin(pictures), std::end(pictures),
                                       [shape](const Picture& each) { return each.shape == shape; });
    if (picture == std::end(pictures))
        return nullptr;
    // Done before the key is made, so that a magnifier asked for with and without a badge shares
    // one image.
    if (!picture->badgePlace)
        badge = Cursor::Badge::None;
    // A new key gets a null pointer here. The reference lets the drawn image be stored in its
    // place.
    auto& image = images[{shape, badge}];
    if (!image)
        image = Draw(*picture, badge);
    return image;
}

} // namespace UI
