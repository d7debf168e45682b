/*
 * Evaluates cubic Bezier curves, fits cubic splines and solves linear systems. A Bezier point
 * comes from repeated blending, linear for numbers and vectors, spherical for quaternions. A
 * spline takes two steps: a tridiagonal solve yields the second derivative at each point, then
 * each neighbouring pair gives the coefficients of the piece between them. The linear solver
 * eliminates in its constructor, so the finished object can be solved once for the solution and
 * again for each free variable.
 */
#include "core/math/Splines.h"

#include "core/base/List.h"

#include <vector>

namespace {

float Blend(float a, float b, float t) {
    return a + (b - a) * t;
}
Vector Blend(const Vector& a, const Vector& b, float t) {
    return a + (b - a) * t;
}
Quaternion Blend(const Quaternion& a, const Quaternion& b, float t) {
    return slerp(a, b, t);
}

// De Casteljau's scheme. It only ever blends two values, so it also works for quaternions, where
// slerp takes the place of a weighted sum. For p0 = c0 = 0, c1 = p1 = 1 and t = 0.5 the blends are
// 0, 0.5, 1, then 0.25, 0.75, then 0.5.
template <class T>
T Bezier(const T& p0, const T& p1, const T& c0, const T& c1, float t) {
    const T middle = Blend(c0, c1, t);
    return Blend(Blend(Blend(p0, c0, t), middle, t), Blend(middle, Blend(c1, p1, t), t), t);
}

template <class T>
void Resize(List<T>& list, int count) {
    list.allocate(count);
    list.count = count;
}

// The second derivatives at the points.
std::vector<float> Curvatures(int n, float const* y, float const* x, bool naturalStart, float startSlope,
                              bool naturalEnd, float endSlope) {
    // Neighbouring times must differ, since their gap is a divisor here and below.
    const auto slope = [&](int i) { return (y[i + 1] - y[i]) / (x[i + 1] - x[i]); };
    // The forward pass keeps in m the factor of the next point's unknown and in u the remainder;
    // the backward pass turns m into the second derivatives. Both start as zeros, which is just
    // what a natural end needs.
    std::vector<float> m(n), u(n);
    if (!naturalStart) {
        m[0] = -0.5f;
        u[0] = 3 / (x[1] - x[0]) * (slope(0) - startSlope);
    }
    // For times 0, 1, 2, values 0, 1, 0 and natural ends, sigma is 0.5 and p is 2, so m[1] = -0.25
    // and u[1] = (6 * (-1 - 1) / 2) / 2 = -3. The backward pass then gives 0, -3, 0.
    for (int i = 1; i < n - 1; i++) {
        const float width = x[i + 1] - x[i - 1];
        const float sigma = (x[i] - x[i - 1]) / width;
        const float p = sigma * m[i - 1] + 2;
        m[i] = (sigma - 1) / p;
        u[i] = (6 * (slope(i) - slope(i - 1)) / width - sigma * u[i - 1]) / p;
    }
    if (!naturalEnd) {
        const float h = x[n - 1] - x[n - 2];
        m[n - 1] = (3 / h * (endSlope - slope(n - 2)) - 0.5f * u[n - 2]) / (0.5f * m[n - 2] + 1);
    }
    for (int k = n - 2; k >= 0; k--)
        m[k] = m[k] * m[k + 1] + u[k];
    return m;
}

// The state of a Gaussian elimination with full pivoting.
class LinearSystem {
public:
    LinearSystem(float const* A, float const* rightSide, int rows, int columns)
        : m_rows(rows)
        , m_columns(columns)
        , m_a(A, A + rows * columns)
        , m_right(rightSide, rightSide + rows) {
        for (int i = 0; i < columns; i++)
            m_order.push_back(i);
        while (m_rank < rows && m_rank < columns && BringLargestForward())
            ClearBelow();
    }

    int Rank() const { return m_rank; }

    bool IsConsistent() const {
        // The rows from m_rank on have lost their variables and read 0 = right side.
        for (int row = m_rank; row < m_rows; row++) {
            if (m_right[row] != 0)
                return false;
        }
        return true;
    }

    // Fills in the determined variables: those of the system itself, or of the one with zeros on the right
    // side. `out` gets them in their original order. One free variable may be 1; the others are 0.
    void Solve(float* out, bool homogeneous, int freeVariable = -1) const {
        std::vector<float> x(m_columns);
        // x is in pivoted order and so is freeVariable. It must be at least m_rank, or the loop
        // below overwrites it.
        if (freeVariable >= 0)
            x[freeVariable] = 1;
        for (int row = m_rank - 1; row >= 0; row--) {
            float value = homogeneous ? 0 : m_right[row];
            for (int column = row + 1; column < m_columns; column++)
                value -= At(row, column) * x[column];
            x[row] = value / At(row, row);
        }
        for (int i = 0; i < m_columns; i++)
            out[m_order[i]] = x[i];
    }

private:
    float& At(int row, int column) { return m_a[row * m_columns + column]; }
    float At(int row, int column) const { return m_a[row * m_columns + column]; }

    bool BringLargestForward() {
        int bestRow = m_rank, bestColumn = m_rank;
        for (int row = m_rank; row < m_rows; row++) {
            for (int column = m_rank; column < m_columns; column++) {
                if (std::abs(At(row, column)) > std::abs(At(bestRow, bestColumn))) {
                    bestRow = row;
                    bestColumn = column;
                }
            }
        }
        if (At(bestRow, bestColumn) == 0)
            return false;
        for (int column = 0; column < m_columns; column++)
            std::swap(At(m_rank, column), At(bestRow, column));
        std::swap(m_right[m_rank], m_right[bestRow]);
        // The finished rows above take part too, because they still refer to the variables that
        // trade places. m_order records the trade so that Solve can undo it.
        for (int row = 0; row < m_rows; row++)
            std::swap(At(row, m_rank), At(row, bestColumn));
        std::swap(m_order[m_rank], m_order[bestColumn]);
        return true;
    }

    void ClearBelow() {
        for (int row = m_rank + 1; row < m_rows; row++) {
            // Taken before the loop, whose first step overwrites the element it is made from.
            const float factor = At(row, m_rank) / At(m_rank, m_rank);
            for (int column = m_rank; column < m_columns; column++)
                At(row, column) -= factor * At(m_rank, column);
            m_right[row] -= factor * m_right[m_rank];
        }
        m_rank++;
    }

    int m_rows;
    int m_columns;
    std::vector<float> m_a;
    std::vector<float> m_right;
    std::vector<int> m_order; // the original place of each column
    int m_rank = 0;
};

} // namespace

float InterpolateBezier(float p0, float p1, float c0, float c1, float t) {
    return Bezier(p0, p1, c0, c1, t);
}

Vector InterpolateBezier(const Vector& p0, const Vector& p1, const Vector& c0, const Vector& c1, float t) {
    return Bezier(p0, p1, c0, c1, t);
}

Quaternion InterpolateBezier(const Quaternion& q0, const Quaternion& q1, const Quaternion& c0,
                             const Quaternion& c1, float t) {
    return Bezier(q0, q1, c0, c1, t);
}

void BuildCubicSpline(int n, float const* values, float const* times, bool naturalStart, float startSlope,
                      bool naturalEnd, float endSlope, List<float>& a, List<float>& b, List<float>& c,
                      List<float>& d) {
    for (List<float>* list : {&a, &b, &c, &d})
        Resize(*list, n - 1);
    // With no inner point there is nothing to solve, and the slopes given for the ends have no
    // effect.
    if (n == 2) {
        a[0] = values[0];
        b[0] = values[1] - values[0];
        c[0] = d[0] = 0;
        return;
    }
    const std::vector<float> m = Curvatures(n, values, times, naturalStart, startSlope, naturalEnd, endSlope);
    for (int i = 0; i < n - 1; i++) {
        const float x0 = times[i], x1 = times[i + 1], h = x1 - x0;
        const float y0 = values[i], y1 = values[i + 1];
        // The coefficients apply to the absolute time, not to the time since x0. In the example in
        // Curvatures, piece 0 gets a = 0, b = 1.5, c = 0 and d = -0.5, which gives 1 at time 1.
        a[i] = (x1 * y0 - x0 * y1) / h + (x1 * x1 * x1 / h - x1 * h) * m[i] / 6 +
               (x0 * h - x0 * x0 * x0 / h) * m[i + 1] / 6;
        b[i] = (y1 - y0) / h + (h - 3 * x1 * x1 / h) * m[i] / 6 + (3 * x0 * x0 / h - h) * m[i + 1] / 6;
        c[i] = (m[i] * x1 - m[i + 1] * x0) / (2 * h);
        d[i] = (m[i + 1] - m[i]) / (6 * h);
    }
}

void BuildCubicSpline(int n, Vector const* points, float const* times, bool naturalStart, Vector startTangent,
                      bool naturalEnd, Vector endTangent, List<Vector>& a, List<Vector>& b, List<Vector>& c,
                      List<Vector>& d) {
    List<Vector>* const out[] = {&a, &b, &c, &d};
    for (List<Vector>* list : out)
        Resize(*list, n - 1);
    std::vector<float> values(n);
    List<float> pieces[4];
    // The components don't influence each other, so each is fitted as a series of numbers. The
    // scalar version sets the size of the lists on each call, so pieces can be reused.
    for (float Vector::*component : {&Vector::x, &Vector::y, &Vector::z}) {
        for (int i = 0; i < n; i++)
            values[i] = points[i].*component;
        BuildCubicSpline(n, values.data(), times, naturalStart, startTangent.*component, naturalEnd,
                         endTangent.*component, pieces[0], pieces[1], pieces[2], pieces[3]);
        for (int power = 0; power < 4; power++) {
            for (int i = 0; i < n - 1; i++)
                (*out[power])[i].*component = pieces[power][i];
        }
    }
}

void GaussianElimination(bool* consistent, float* solution, List<float*>& nullSpace, float const* A,
                         float const* rightSide, int rows, int columns) {
    // Such sizes leave all outputs untouched. Zero rows are accepted and make each variable free.
    if (rows < 0 || columns < 1)
        return;
    const LinearSystem system(A, rightSide, rows, columns);
    *consistent = system.IsConsistent();
    // Filled in even for an inconsistent system, from the first Rank() rows alone.
    system.Solve(solution, false);
    // For the single equation x + 2y = 4 the pivot is 2, so y is solved and x is free: the
    // solution is (0, 2) and the null space vector (1, -0.5).
    for (int free = columns - 1; free >= system.Rank(); free--) {
        auto* vector = new float[columns];
        system.Solve(vector, true, free);
        nullSpace.Add(vector);
    }
}
