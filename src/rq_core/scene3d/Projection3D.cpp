#include "rq_core/scene3d/Projection3D.h"

#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/Figure3D.h"
#include "rq_core/scene3d/FigureSet3D.h"
#include "rq_core/scene3d/Lightsource3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/style/color_words.h"
#include "rq_core/util/Math.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace qel {

namespace {

/// The radians of an angle in tenths of a degree. `angle` is long, so that callers can negate any int.
float fromTenths(long long angle)
{
    return static_cast<float>(angle % 3600) * Math::PI / 1800; // after many turns a float would have little precision left
}

/// Red, green and blue light. Sums may exceed 255 until color() cuts them.
class LightSum {
public:
    LightSum() = default;
    explicit LightSum(unsigned int color)
        : m_channels{static_cast<int>(channelOf(color, 0)), static_cast<int>(channelOf(color, 8)), static_cast<int>(channelOf(color, 16))}
    {
    }

    /// Adds a share of another light, in whole numbers.
    void add(LightSum const& light, float share)
    {
        for (int i = 0; i < 3; ++i)
            m_channels[i] += truncateTo<int>(static_cast<float>(light.m_channels[i]) * share);
    }

    unsigned int color() const
    {
        return makeColor([&](int shift) { return m_channels[shift / 8]; });
    }

private:
    int m_channels[3] = {};
};

/// A light source, turned as the view's flips ask for.
struct SeenLight {
    SeenLight(Lightsource3D const& light, Projection3D const& projection)
        : direction(light.direction())
        , color(light.color)
        , specularIntensity(static_cast<float>(light.specularIntensity) * FAINTEST)
    {
        if (projection.flipX)
            direction.x = -direction.x;
        if (projection.flipY)
            direction.y = -direction.y;
        halfway = direction + VIEW_VECTOR;
        halfway.normalize();
    }

    void shineOn(Point3D const& normal, LightSum& lit, LightSum& specular) const
    {
        float const facing = Point3D::dotProduct(normal, direction);
        if (facing > 0)
            lit.add(color, facing);
        float const mirroring = specularIntensity > 0 ? Point3D::dotProduct(normal, halfway) : 0;
        if (mirroring <= 0)
            return;
        float const highlight = Math::pow(mirroring, 30.0f) * specularIntensity;
        if (highlight >= FAINTEST)
            specular.add(color, highlight);
    }

    static constexpr float FAINTEST = 1.0f / 256;

    Point3D direction;
    Point3D halfway; ///< between the directions to the light and to the viewer: a face that looks there mirrors the light
    LightSum color;
    float specularIntensity;
};

/// Whether light changes how the figure is drawn.
bool canBeLit(Figure3D const& figure)
{
    Style3D const& style = figure.style();
    return style.lighting && figure.plane() && (style.brush().style() != UQBRUSHSTYLE_NONE || style.pen().style() != UQPENSTYLE_NONE);
}

/// Puts what was just projected in perspective.
void applyPerspective(Scene3D& scene, int viewingAngle)
{
    Extents3D const box = scene.root().alignedExtents(false);
    float const size = std::max(std::abs(box.max.x - box.min.x), std::abs(box.max.y - box.min.y));
    float const halfAngle = static_cast<float>(viewingAngle) * Math::PI / 180 * 0.5f;
    // In a scene that is deeper than wide the eye would stand among the figures. Here nothing gets more than five times as large.
    float const distance = std::max(size / Math::tan(halfAngle), -1.25f * box.min.z);
    if (distance == 0)
        return;
    scene.factory().vertexList().applyPerspective((box.max.x + box.min.x) * 0.5f, (box.max.y + box.min.y) * 0.5f, distance);
    scene.root().alignedExtents(true);
}

}

void Projection3D::setFrontView(float radians)
{
    viewMatrix.setIdentity();
    viewMatrix.rotateX(radians);
}

void Projection3D::setRightView()
{
    viewMatrix.setIdentity();
    viewMatrix.rotateY(-Math::HALF_PI);
}

void Projection3D::setTopView()
{
    setFrontView(-Math::HALF_PI);
}

void Projection3D::setIsometric(UQProjectionOctanttag octant)
{
    constexpr int ROTATIONS[] = {45, -45, 135, 225};
    viewMatrix.setIdentity();
    if (octant < 1 || octant > 8)
        return;
    viewMatrix.rotateY(static_cast<float>(ROTATIONS[(octant - 1) % 4]) * Math::PI / 180);
    viewMatrix.rotateX(Math::PI * (octant <= 4 ? 30.0f : -30.0f) / 180);
}

void Projection3D::setOblique(int a, int b)
{
    viewMatrix.setIdentity();
    viewMatrix.m[2][0] = 0.5f * Math::sin(fromTenths(b));
    viewMatrix.m[2][1] = 0.5f * Math::sin(fromTenths(-1LL * a));
}

void Projection3D::setCabinet(UQProjectionOctanttag)
{
    // Depth is drawn at a slope of 1 to 2, here at half its length, in setCavalier() at its full length.
    viewMatrix.setIdentity();
    viewMatrix.m[2][0] = 0.4472f;
    viewMatrix.m[2][1] = -0.2236f;
}

void Projection3D::setCavalier(UQProjectionOctanttag)
{
    viewMatrix.setIdentity();
    viewMatrix.m[2][0] = 0.8944275f;
    viewMatrix.m[2][1] = -0.4472127f;
}

void Projection3D::setPerspective(int newPerspective, int newElevation, int newRotation)
{
    perspective = std::clamp(newPerspective, 0, 100);
    elevation = newElevation;
    rotation = newRotation;
    viewMatrix.setIdentity();
    viewMatrix.rotateY(fromTenths(rotation));
    viewMatrix.rotateX(fromTenths(elevation));
}

Matrix3D* Projection3D::getFlipMatrix(Scene3D& scene)
{
    if (!flipX && !flipY)
        return nullptr;
    Point3D const size = scene.boundingBoxMax.world - scene.boundingBoxMin.world;
    flipMatrix.setIdentity();
    flipMatrix.scale(flipX ? -1 : 1, flipY ? -1 : 1, 1);
    flipMatrix.translate(flipX ? size.x : 0, flipY ? size.y : 0, 0);
    return &flipMatrix;
}

void Projection3D::calculate(FigureSet3D& set)
{
    Scene3D& scene = set.scene();
    Matrix3D matrix;
    if (Matrix3D const* const flip = getFlipMatrix(scene))
        matrix *= *flip;
    matrix *= viewMatrix;
    matrix.transformPoint(scene.boundingBoxMin.world, scene.boundingBoxMin.aligned);
    matrix.transformPoint(scene.boundingBoxMax.world, scene.boundingBoxMax.aligned);
    scene.factory().vertexList().applyWorldTransform(matrix);
    scene.root().alignedExtents(true);

    // Perspective distorts the normals, so light comes before it. Otherwise only what is seen needs light.
    if (perspective > 0) {
        calculateLighting(set);
        applyPerspective(scene, perspective);
    }
    for (FigureIterator figures(set); figures.hasNext();) {
        if (!figures.next()->isVisible(VIEW_VECTOR))
            figures.remove();
    }
    set.compact();
    if (perspective <= 0)
        calculateLighting(set);
    set.forgetAlignedExtents();
}

void Projection3D::calculateLighting(FigureSet3D& set)
{
    Scene3D& scene = set.scene();
    ArrayList<Lightsource3D*> lightsources;
    scene.root().collect(lightsources);
    std::vector<SeenLight> lights;
    lights.reserve(static_cast<std::size_t>(lightsources.size()));
    for (Lightsource3D const* light : lightsources)
        lights.emplace_back(*light, *this);

    for (FigureIterator figures(set); figures.hasNext();) {
        Figure3D& figure = *figures.next();
        if (!canBeLit(figure))
            continue;
        LightSum lit(scene.ambientLight());
        LightSum specular;
        for (SeenLight const& light : lights)
            light.shineOn(figure.plane()->normal.aligned, lit, specular);
        figure.litColor = lit.color();
        figure.specularColor = specular.color();
    }
}

}
