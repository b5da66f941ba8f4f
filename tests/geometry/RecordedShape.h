#pragma once

#include "rq_core/geometry/VectorShape.h"

#include <string>

/// What a shape tells its renderer, as text: "pen 0; move 1,2; line 3,4".
class RecordedShape : public qel::VectorShapeRenderer {
public:
    RecordedShape(qel::VectorShape const& shape, int dx, int dy) { shape.render(*this, dx, dy); }

    void beginShape() override { add("<"); }
    void endShape() override { add(">"); }
    void selectPen(int choice) override { add("pen " + std::to_string(choice)); }
    void setPenEndcap(UQPenEndcaptag endcap) override { add("cap " + std::to_string(endcap)); }
    void setPenJoin(UQPenJointag join) override { add("join " + std::to_string(join)); }
    void selectBrush(int choice) override { add("brush " + std::to_string(choice)); }
    void beginPath() override { add("begin"); }
    void endPath() override { add("end"); }
    void moveTo(int x, int y) override { add("move", x, y); }
    void lineTo(int x, int y) override { add("line", x, y); }
    void ellipse(int xRadius, int yRadius) override { add("ellipse", xRadius, yRadius); }
    void ellipseTo(int x, int y) override { add("ellipse to", x, y); }

    std::string text;

private:
    void add(std::string const& command) { text += (text.empty() ? "" : "; ") + command; }
    void add(std::string const& command, int a, int b) { add(command + " " + std::to_string(a) + "," + std::to_string(b)); }
};
