// The elements of the model text's lists, and its tree of boxes.

#include "engine/models/text/ModelText.h"
#include "engine/resources/ZypResources.h"
#include "platform/ByteReader.h"

namespace {

constexpr size_t RawNameSize = 32;
// Four bytes for the vertex, twelve for the offset and 32 for the name.
constexpr size_t RawAttachmentSize = 48;

// Takes all 32 bytes even when the name is short, so that the reader stands at the next field. A
// name without a closing zero ends at the length limit.
std::string ReadRawName(ByteReader& in) {
    const std::string_view field = in.Text(RawNameSize).substr(0, MaxTree::MaxNameLength);
    return std::string(field.substr(0, field.find('\0')));
}

template <class T, class Reader>
void ParseListWithNames(char* text, List<T>& list, size_t rawSize, Reader readRaw) {
    const ListHeader header(text);
    if (!header.raw) {
        // Naming T picks the general list template; a plain call would come back to the overload
        // that called this function.
        Parse<T>(text, list);
        return;
    }
    ByteReader in(std::as_bytes(header.TakeRawBlock(rawSize)));
    list.count = 0;
    // `readRaw` must consume exactly `rawSize` bytes. An incomplete element at the end is ignored:
    // 100 bytes at 48 each give two.
    while (in.Left() >= rawSize)
        list.Add(readRaw(in));
}

// The axis along which the children's centres lie farthest apart, with its sign.
uint32_t SplitBetween(const AABB& left, const AABB& right) {
    // The sums are twice the centres, which changes neither sign nor order. Spans of 0 to 1 and 2
    // to 4 on x give 5, so PlusX if the others are smaller. A tie goes to the later axis.
    const Vector d = (right.min + right.max) - (left.min + left.max);
    if (std::abs(d.x) > std::abs(d.y) && std::abs(d.x) > std::abs(d.z))
        return d.x > 0 ? AABB::PlusX : AABB::MinusX;
    if (std::abs(d.y) > std::abs(d.z))
        return d.y > 0 ? AABB::PlusY : AABB::MinusY;
    return d.z > 0 ? AABB::PlusZ : AABB::MinusZ;
}

// Reads a box, then its whole left subtree, then the right one. The numbers are scanned first
// because the children's lines reuse the buffer. A bad line or too great a depth returns null,
// which passes up through all callers and discards the entire tree.
std::unique_ptr<AABB> ParseBox(const char* line, int depth) {
    constexpr int NumbersWithoutSplit = 7;
    auto box = std::make_unique<AABB>();
    uint32_t split = 0;
    const int numbers =
        !line ? 0
              : std::sscanf(line, "%f %f %f %f %f %f %d %u", &box->min.x, &box->min.y, &box->min.z,
                            &box->max.x, &box->max.y, &box->max.z, &box->faceIndex, &split);
    if (numbers < NumbersWithoutSplit || depth >= AABB::MaxDepth)
        return nullptr;
    if (box->faceIndex != AABB::Inner)
        return box;

    for (std::unique_ptr<AABB>* child : {&box->left, &box->right})
        if (*child = ParseBox(ZypResGetNextLine(), depth + 1); !*child)
            return nullptr;
    // The split is the optional eighth number. Without it both children must be complete, as it is
    // worked out from their bounds.
    box->splitFlags = numbers > NumbersWithoutSplit ? split : SplitBetween(*box->left, *box->right);
    return box;
}

} // namespace

void Parse(const char* text, tmpCollider& collider) {
    if (const std::string_view word = NextWord(text); !word.empty())
        collider.name = word.substr(0, MaxTree::MaxNameLength);
}

void Parse(const char* text, MdlNodeCloth::ClothConstraint& constraint) {
    std::sscanf(text, "%d %d %f", &constraint.a, &constraint.b, &constraint.restDistance);
}

void Parse(const char* text, MdlNodeCloth::tmpHardConstraint& attachment) {
    constexpr int AllItems = 5;
    char name[RawNameSize];
    Vector& offset = attachment.offset;
    // The width of 31 leaves room for the closing zero. The name is unset unless all five items
    // were read, hence the test.
    if (std::sscanf(text, "%d %f %f %f %31s", &attachment.vertex, &offset.x, &offset.y, &offset.z, name) ==
        AllItems)
        attachment.nodeName = name;
}

void Parse(const char* text, SkinVertexWeight& weight) {
    weight = {};
    weight.names.fill("ROOT");
    for (; weight.count < SkinVertexWeight::MaxBones; ++weight.count) {
        const std::string_view name = NextWord(text);
        // The count rises only after a weight has been read, so a name without one isn't counted.
        // "arm 0.7 hand 0.3" gives two bones, and the remaining names stay "ROOT".
        if (std::sscanf(text, "%f", &weight.weights[weight.count]) != 1)
            return;
        weight.names[weight.count] = name.substr(0, MaxTree::MaxNameLength);
        NextWord(text);
    }
}

void Parse(char* text, List<tmpCollider>& colliders) {
    ParseListWithNames(text, colliders, RawNameSize,
                       [](ByteReader& in) { return tmpCollider{ReadRawName(in)}; });
}

void Parse(char* text, List<MdlNodeCloth::tmpHardConstraint>& attachments) {
    ParseListWithNames(text, attachments, RawAttachmentSize, [](ByteReader& in) {
        // Braces guarantee evaluation from left to right, which the order of the bytes requires;
        // arguments in parentheses would not.
        return MdlNodeCloth::tmpHardConstraint{in.Read<int32_t>(), in.Read<Vector>(), ReadRawName(in)};
    });
}

void Parse(const char* text, std::unique_ptr<AABB>& box) {
    box = ParseBox(text, 0);
}
