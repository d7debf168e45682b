#pragma once

// The text form of models and animations.
//
// The game never loads it. A tool opens the text as the current resource (ZypResources.h), hands each line to
// the `m_parseField` of the tree that it belongs to, and calls PostProcessModel at the end. A line holds a
// keyword and its value; an unknown keyword is ignored, and a value that can't be read leaves its field
// alone.
//
//     node trimesh lid
//       parent chest
//       verts 3
//         0 0 0
//         ...
//     endnode

#include "engine/models/ModelNodes.h"
#include "engine/resources/Parse.h"

// Reads a node block up to its "endnode"; `text` holds the kind and the name. Throws the integer 0 when the
// node is neither the root nor the child of a node that was read before.
MdlNode* ParseNode(const char* text, MaxTree* tree);

// The text behind a keyword that the line begins with letter by letter, even as the start of a longer word.
// Null for another line.
const char* AfterPrefix(const char* line, std::string_view keyword);

const char* SkipBlanks(const char* line);

// Reads one word, of which `maxLength` characters are kept, when the line begins with the keyword.
void ParseName(const char* line, std::string_view keyword, std::string& name,
               size_t maxLength = MaxTree::MaxNameLength);

// Whether the line begins with the keyword and holds a word for "true".
bool SaysTrue(const char* line, std::string_view keyword);

// The elements of lists.
void Parse(const char* text, tmpCollider& collider);
void Parse(const char* text, MdlNodeCloth::ClothConstraint& constraint);
void Parse(const char* text, MdlNodeCloth::tmpHardConstraint& attachment);
void Parse(const char* text, SkinVertexWeight& weight);

// Lists whose elements hold names, and whose raw form has them in fields of 32 bytes.
void Parse(char* text, List<tmpCollider>& colliders);
void Parse(char* text, List<MdlNodeCloth::tmpHardConstraint>& attachments);

// The root box stands in `text`, and its subtrees on the following lines. A tree that is cut short gives
// none.
void Parse(const char* text, std::unique_ptr<AABB>& box);
