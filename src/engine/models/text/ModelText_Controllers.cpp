// The lines of an animation's node in the model text: which keyword drives which attribute.

#include "engine/models/ModelRegistry.h"
#include "engine/models/processing/PostProcess.h"
#include "engine/models/text/ControllerKeys.h"
#include "engine/models/text/ModelText.h"

namespace {

// A keyword has three forms: with a value, with "key" and a list of keys, and with "bezierkey" and a list.
void ParseController(char* line, ControllerStores stores, const std::string& keyword, PartAttribute target,
                     RestValue baseOfKeys = RestValue::None) {
    // The tests rely on ValueOf matching a whole word, since "positionkey" also begins with
    // "position". A single value is stored with no rest value, whatever `baseOfKeys` says; only
    // the two list forms pass it on. The keyword in its full form goes along as the name for the
    // report on late keys.
    const std::string keyed = keyword + "key", bezier = keyword + "bezierkey";
    if (const char* value = ValueOf(line, keyword))
        AddGenericControllerSingle(keyword.c_str(), value, stores, target, RestValue::None);
    else if (char* keys = ValueOf(line, keyed))
        AddGenericController(keyed.c_str(), keys, stores, target, baseOfKeys);
    else if (char* curveKeys = ValueOf(line, bezier))
        AddBezierController(bezier.c_str(), curveKeys, stores, target, baseOfKeys);
}

// The node being read is an MdlNodeAnim, so virtual dispatch can't find the keywords of the node
// it drives; the type id picks a static function instead. Lights, emitters and gobs are compared
// exactly. The mesh test asks whether all the bits of the mesh id are set, so a kind whose id adds
// further bits is treated as a mesh too.
void ParseControlOfKind(uint32_t typeId, char* line, ControllerStores stores) {
    if (typeId == MdlNode::MDLNODE_LIGHT_ID)
        MdlNodeLight::InternalParseControl(line, stores);
    else if (typeId == MdlNode::MDLNODE_EMITTER_ID)
        MdlNodeEmitter::InternalParseControl(line, stores);
    else if (typeId == MdlNode::MDLNODE_GOB_ID)
        MdlNodeGob::InternalParseControl(line, stores);
    else if ((typeId & MdlNode::MDLNODE_TRIMESH_ID) == MdlNode::MDLNODE_TRIMESH_ID)
        MdlNodeTriMesh::InternalParseControl(line, stores);
    else
        MdlNode::InternalParseControl(line, stores);
}

} // namespace

// Relies on NewNodeFor having set `m_drivenTypeId` before the first line. The sensitivity goes to
// the parsing context rather than the node, and lasts until the block ends. The base call stands
// outside the condition because the "parent" line must be read in either case: ParseNode throws
// for a node that is neither placed nor the root.
void MdlNodeAnim::InternalParseField(char* line) {
    if (!disablepostprocessing) {
        ParseKeyword(line, "visemeindex", visemeindex);
        ParseKeyword(line, "sensitive", g_ModelParsingFlags.m_nodeSensitivity);
        ParseControlOfKind(m_drivenTypeId, line, {m_controllers, m_keyTimes, m_keyValues});
    }
    MdlNode::InternalParseField(line);
}

// Keys for position and orientation are marked with the matching rest value, while scale keys
// carry none. The functions for special kinds end by calling this one, so these three keywords
// work for all of them.
void MdlNode::InternalParseControl(char* line, ControllerStores stores) {
    ParseController(line, stores, "position", PartAttribute::Position, RestValue::Position);
    ParseController(line, stores, "orientation", PartAttribute::Orientation, RestValue::Orientation);
    ParseController(line, stores, "scale", PartAttribute::Scale);
}

void MdlNodeGob::InternalParseControl(char* line, ControllerStores stores) {
    ParseController(line, stores, "m_fFrictionMultiplier", PartAttribute::GobFrictionMultiplier);
    ParseController(line, stores, "m_fAccuracyMultiplier", PartAttribute::GobAccuracyMultiplier);
    ParseController(line, stores, "m_fGravityMultiplier", PartAttribute::GobGravityMultiplier);
    MdlNode::InternalParseControl(line, stores);
}

// The target isn't checked against the shape of the value. How many numbers the line holds decides
// the kind: three for a color make a vector, one for a radius makes a float.
void MdlNodeLight::InternalParseControl(char* line, ControllerStores stores) {
    ParseController(line, stores, "color", PartAttribute::LightColor);
    ParseController(line, stores, "shadowcolor", PartAttribute::LightShadowColor);
    ParseController(line, stores, "rimlightColor", PartAttribute::LightRimColor);
    ParseController(line, stores, "radius", PartAttribute::LightRadius);
    ParseController(line, stores, "shadowradius", PartAttribute::LightShadowRadius);
    ParseController(line, stores, "verticaldisplacement", PartAttribute::LightVerticalDisplacement);
    ParseController(line, stores, "multiplier", PartAttribute::LightMultiplier);
    MdlNode::InternalParseControl(line, stores);
}

// In a model the same three keywords set plain fields of the mesh; here they become controllers
// that drive them.
void MdlNodeTriMesh::InternalParseControl(char* line, ControllerStores stores) {
    ParseController(line, stores, "selfillumcolor", PartAttribute::MeshSelfIllumColor);
    ParseController(line, stores, "alpha", PartAttribute::MeshAlpha);
    ParseController(line, stores, "m_fTextureWCoord", PartAttribute::MeshTextureWCoord);
    MdlNode::InternalParseControl(line, stores);
}

void MdlNodeEmitter::InternalParseControl(char* line, ControllerStores stores) {
    const std::span<const EmitterValueField> fields = EmitterValueFields();
    // The place in the table is what names the attribute, so reordering the table would make a
    // keyword drive a different one.
    for (size_t index = 0; index < fields.size(); ++index)
        ParseController(line, stores, fields[index].keyword, EmitterAttribute(index));
    MdlNode::InternalParseControl(line, stores);
}
