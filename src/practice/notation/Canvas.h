#pragma once
#include "Pitches.h"

#include <optional>

namespace notation {

/// The shapes of one row, and how far their ink reaches above and below each staff, so that what is added next keeps clear.
class Canvas {
public:
    /// In place of a staff: ink that goes from one staff to the other, and so cannot push them apart.
    static constexpr int Bridge = 2;

    Canvas(float width, float lowerStaffY);

    float width() const { return m_width; }
    float topOf(int staff) const { return staff == UpperStaff ? 0 : m_lowerStaffY; }
    float edgeOf(int staff, int side) const { return topOf(staff) + (side == Above ? 0 : StaffHeight); }

    void add(Shape shape, int staff);
    /// For what nothing has to avoid, such as staff lines.
    void addUnderlay(Shape shape) { m_shapes.push_back(std::move(shape)); }
    /// Moves a group up or down until it is `gap` outside the staff and all ink there, and adds it. One that would stand too
    /// far out to be of use is left out. Gives the move.
    std::optional<float> stack(std::span<Shape> shapes, int staff, int side, float gap, float leastFromStaff = 0);
    /// The move that `stack` would make.
    float moveToClear(std::span<const Shape> shapes, int staff, int side, float gap, float leastFromStaff = 0) const;
    /// Moves a group sideways so that it is within the row.
    void keepWithin(std::span<Shape> shapes) const;

    /// The y of the furthest ink of a staff to one side; far on the other side if there is none.
    float inkReach(int staff, int side, float left, float right) const;
    bool isBridged(float left, float right) const;
    /// Whether the strip above the upper staff in which measure numbers stand is empty.
    bool hasRoomForNumber(float left, float right) const;

    /// Asks for the staves to be further apart.
    void widenBy(float distance) { m_wantedLowerStaffY = std::max(m_wantedLowerStaffY, m_lowerStaffY + distance); }
    /// Where the lower staff must be so that the ink of the two staves keeps apart.
    float neededLowerStaffY() const;

    Shapes takeShapes() { return std::move(m_shapes); }

private:
    struct Strip {
        std::array<std::array<float, 2>, 2> reach; ///< by staff and side, counted outwards
        bool isBridged = false, blocksNumber = false;
    };

    std::pair<size_t, size_t> stripsOf(float left, float right) const;
    std::span<const Strip> between(float left, float right) const;
    void occupy(const Box &box, int staff);

    float m_width, m_lowerStaffY, m_wantedLowerStaffY = 0;
    std::vector<Strip> m_strips;
    Shapes m_shapes;
};

}
