/*
 * Serves the engine's requests for resources and rasters out of the resource manager. A request
 * loads a holder and enters it in one static table under its data pointer and type; the release
 * must name the same pair, and the last one drops the holder. Most resource kinds go through a
 * table of extensions, while rasters have callbacks of their own that also fill in the attributes.
 * Header reads and resource image calls leave the loan table alone.
 */
#include "engine/resources/CZyphraInterface.h"

#include "core/base/CExoDebug.h"
#include "engine/resources/Refusals.h"
#include "engine/resources/ResourceHolders.h"
#include "engine/resources/ZypResources.h"
#include "engine/textures/CZypTexture.h"
#include "engine/textures/images/Image.h"
#include "platform/text/Ascii.h"

#include <map>

namespace {

// Bytes that the engine has got. Whoever asks for the same resource again shares the holder.
struct Loan {
    // A shared_ptr<void> remembers how to destroy the holder it was made from, so one table can
    // keep holders of unrelated classes.
    std::shared_ptr<void> holder;
    // Goes up with each request and down with each release, so every hand-out needs a release of
    // its own.
    int users = 0;
};

// The type belongs to the key because, within a resource image, one resource ends where the next begins.
std::map<std::pair<const void*, RESTYPE>, Loan>& Loans() {
    static std::map<std::pair<const void*, RESTYPE>, Loan> loans;
    return loans;
}

// Expects a second holder of the same resource to give the same data pointer. The first holder is
// kept and later ones die with their caller: two requests bring users to 2, the first release to
// 1, and the second erases the loan.
template <class Data, class Holder>
Data* Lend(Data* data, std::shared_ptr<Holder> holder) {
    // Indexing creates an entry with no users when there is none, which is how the first loan is
    // recognised.
    Loan& loan = Loans()[{data, Holder::Type}];
    if (loan.users++ == 0)
        loan.holder = std::move(holder);
    return data;
}

// False means that this pair of pointer and type isn't on loan; nothing has changed then, and the
// caller decides whether that matters.
bool TakeBack(const void* data, RESTYPE type) {
    const auto loan = Loans().find({data, type});
    if (loan == Loans().end())
        return false;
    if (--loan->second.users == 0)
        Loans().erase(loan);
    return true;
}

// Null for a resource that is missing, or that is there and can't be loaded.
template <class Holder>
std::shared_ptr<Holder> Hold(const char* name, const char* extension, int (Holder::*load)()) {
    // A missing resource is an ordinary answer and gives no report. Only one that exists but fails
    // to load is reported below.
    if (!g_pExoResMan->Exists(name, Holder::Type))
        return nullptr;
    auto holder = std::make_shared<Holder>(name);
    if ((*holder.*load)())
        return holder;
    ReportRefusal(name, extension, "it is damaged or of an unknown kind");
    return nullptr;
}

// The loader and getters are template arguments, so each instance is a plain function with the
// signature that ServedKind needs. Size and type are written only on success.
template <class Holder, auto load, auto getData, auto getSize>
void* Serve(const char* name, const char* extension, int32_t* size, RESTYPE* type) {
    const auto holder = Hold<Holder>(name, extension, load);
    if (!holder)
        return nullptr;
    *size = static_cast<int32_t>((*holder.*getSize)());
    *type = Holder::Type;
    return Lend((*holder.*getData)(), holder);
}

// A processed texture carries its own settings.
void* ServeSettings(const char* name, const char* extension, int32_t* size, RESTYPE* type) {
    using Plain = CZyphraTXI;
    using Processed = CZyphraProcessedTexture;
    // Settings inside a processed texture win over a separate TXI. If that texture then fails to
    // load, the result is null; the TXI isn't tried.
    if (!g_pExoResMan->Exists(name, RESTYPE_TXB))
        return Serve<Plain, &Plain::LoadTXI, &Plain::GetTXIDataPtr, &Plain::GetTXIDataSize>(name, extension,
                                                                                            size, type);
    void* text = Serve<Processed, &Processed::LoadTexture, &Processed::GetProcessedTextureTXIPtr,
                       &Processed::GetProcessedTextureTXISize>(name, ".txb", size, type);
    // The complement marks the origin by its sign: 10 becomes -11 and 0 becomes -1. A plain minus
    // couldn't mark a size of 0. Applying ~ again gives the real size.
    if (text)
        *size = ~*size;
    return text;
}

struct ServedKind {
    const char* extension;
    void* (*serve)(const char* name, const char* extension, int32_t* size, RESTYPE* type);
};

// One row for each extension that GetResource answers. The leading dot is required, because the
// comparison there skips the first character.
constexpr ServedKind ServedKinds[] = {
    {".mdl", Serve<CZyphraModel, &CZyphraModel::LoadModel, &CZyphraModel::GetModelDataPtr,
                   &CZyphraModel::GetModelDataSize>},
    {".mdx", Serve<CZyphraModelX, &CZyphraModelX::Load, &CZyphraModelX::GetModelDataPtr,
                   &CZyphraModelX::GetModelDataSize>},
    {".txi", ServeSettings},
    {".mat",
     Serve<CZyphraMAT, &CZyphraMAT::LoadMAT, &CZyphraMAT::GetMATDataPtr, &CZyphraMAT::GetMATDataSize>},
    {".mab",
     Serve<CZyphraMAB, &CZyphraMAB::LoadMAB, &CZyphraMAB::GetMABDataPtr, &CZyphraMAB::GetMABDataSize>},
    {".tga", Serve<CZyphraTexture, &CZyphraTexture::LoadTexture, &CZyphraTexture::GetTextureDataPtr,
                   &CZyphraTexture::GetTextureDataSize>},
    {".lyt", Serve<CZyphraLayout, &CZyphraLayout::Load, &CZyphraLayout::GetLayoutDataPtr,
                   &CZyphraLayout::GetLayoutDataSize>},
    {".vis", Serve<CZyphraVisibility, &CZyphraVisibility::LoadVisibility,
                   &CZyphraVisibility::GetVisibilityDataPtr, &CZyphraVisibility::GetVisibilityDataSize>},
    {".txb", Serve<CZyphraProcessedTexture, &CZyphraProcessedTexture::LoadTexture,
                   &CZyphraProcessedTexture::GetProcessedTextureDataPtr,
                   &CZyphraProcessedTexture::GetProcessedTextureDataSize>},
    {".pvd", Serve<BinaryDataResource, &BinaryDataResource::LoadBytes, &BinaryDataResource::GetDataBytes,
                   &BinaryDataResource::GetDataSize>},
};

// Guards the header reads, which build a holder straight from the name without asking first
// whether the resource exists.
bool FitsResRef(const char* name) {
    return name && std::strlen(name) <= CResRef::Length;
}

CExoString ImagePath(const char* name) {
    return CExoString("HD0:\\Data\\") + name;
}

} // namespace

// The callbacks are global, so only one interface should exist at a time: destroying a second
// would take them away from the first.
CZyphraInterface::CZyphraInterface() {
    ZypGetResource = GetResource;
    ZypReleaseResource = ReleaseResource;
    ZypGetRaster = GetRaster;
    ZypReleaseRaster = ReleaseRaster;
    ZypGetRasterHeader = ReadRasterHeader;
    ZypGetProcessedRaster = GetProcessedRaster;
    ZypGetProcessedRasterHeader = ReadProcessedRasterHeader;
    ZypGetRIMDirectory = GetRIMDirectory;
    ZypAddResourceImageFile = AddResourceImageFile;
    ZypRemoveResourceImageFile = RemoveResourceImageFile;
    ZypResourceImageFileState = GetResourceImageFileState;
    ZypResourceImageFileExists = ResourceImageFileExists;
    ZypGetResourceImageFileSize = GetResourceImageFileSize;
    ZypTextureSetDim(0);
    ZypTextureSetMem();
}

// The callbacks for resource images hold nothing, and stay.
CZyphraInterface::~CZyphraInterface() {
    ZypGetResource = nullptr;
    ZypReleaseResource = nullptr;
    // Rasters go back to the engine's own image readers, whereas general resources are left with
    // no source.
    ZypGetRaster = ImageRead;
    ZypReleaseRaster = nullptr;
    ZypGetRasterHeader = ImageReadHeader;
    ZypGetProcessedRaster = ImageReadProcessed;
    ZypGetProcessedRasterHeader = ImageReadProcessedHeader;
    // Drops the holders whatever their user counts, so data handed out earlier must no longer be
    // in use.
    Loans().clear();
    ForgetRefusals();
}

void* CZyphraInterface::GetResource(const char* name, const char* extension, int32_t* size, RESTYPE* type) {
    if (!name || !*name || !extension || !size || !type)
        return nullptr;
    // Both ".mdl" and "MDL" find the same row. An extension without a row gives null and leaves
    // size and type untouched.
    if (*extension == '.')
        ++extension;
    for (const ServedKind& kind : ServedKinds) {
        if (EqualsIgnoringCase(extension, kind.extension + 1))
            return kind.serve(name, kind.extension, size, type);
    }
    return nullptr;
}

void CZyphraInterface::ReleaseResource(void* data, int32_t consumed, RESTYPE type) {
    // A negative count stands for settings taken from a processed texture, as marked in
    // ServeSettings. Their loan is filed under TXB, whatever type the caller names. A pointer that
    // isn't on loan is ignored here.
    TakeBack(data, consumed < 0 ? RESTYPE{RESTYPE_TXB} : type);
}

// Looks only for a TGA, even where a processed texture would take priority. The attributes are
// filled in only on success.
uint8_t* CZyphraInterface::GetRaster(const char* name, int32_t* width, int32_t* height,
                                     int32_t* bytesPerPixel) {
    const auto holder = Hold(name, ".tga", &CZyphraTexture::LoadTexture);
    if (!holder)
        return nullptr;
    holder->GetTextureAttrib(width, height, bytesPerPixel);
    return Lend(holder->GetTextureDataPtr(), holder);
}

uint8_t* CZyphraInterface::GetProcessedRaster(const char* name, RasterAttributes* attributes) {
    // Null also when a plain TGA outranks the processed texture: with the TGA in a directory and
    // the TXB in a module, the format is TGA and the request is refused.
    if (GetHighestPriorityTextureFormat(name, true, true) != RESTYPE_TXB)
        return nullptr;
    const auto holder = Hold(name, ".txb", &CZyphraProcessedTexture::LoadTexture);
    if (!holder)
        return nullptr;
    holder->GetProcessedTextureAttrib(attributes);
    return Lend(holder->GetProcessedTextureDataPtr(), holder);
}

// The flag must match the call that handed the pixels out, since it selects the type in the key. A
// mismatch releases nothing and logs a warning.
void CZyphraInterface::ReleaseRaster(uint8_t* pixels, bool processed) {
    if (TakeBack(pixels, processed ? RESTYPE_TXB : RESTYPE_TGA))
        return;
    CExoDebug::Warning(__LINE__, __FILE__,
                       processed ? "CZyphraInterface::ReleaseRaster(): Trying to release something as a "
                                   "processed texture even though it is not."
                                 : "CZyphraInterface::ReleaseRaster(): Trying to release something as a TGA "
                                   "even though it is not.");
}

int CZyphraInterface::ReadRasterHeader(const char* name, int32_t* width, int32_t* height,
                                       int32_t* bytesPerPixel) {
    // The holder is a temporary that is gone once the header is read, so there is no loan and
    // nothing to release. A null or overlong name gives 0.
    return FitsResRef(name) && CZyphraTexture(name).ReadTextureHeader(width, height, bytesPerPixel);
}

int CZyphraInterface::ReadProcessedRasterHeader(const char* name, RasterAttributes* attributes) {
    return FitsResRef(name) && CZyphraProcessedTexture(name).ReadProcessedTextureHeader(attributes);
}

RESTYPE CZyphraInterface::GetHighestPriorityTextureFormat(const char* name, bool wantProcessed,
                                                          bool wantPlain) {
    const auto containerOf = [name](RESTYPE type, bool wanted) {
        // None isn't among the kinds searched below, so a format that is missing or not wanted
        // can't win.
        uint32_t kind = ContainerKind::None;
        return wanted && g_pExoResMan->Exists(name, type, &kind) ? kind : ContainerKind::None;
    };
    const uint32_t processed = containerOf(RESTYPE_TXB, wantProcessed);
    const uint32_t plain = containerOf(RESTYPE_TGA, wantPlain);
    // From highest to lowest rank. A TXB in the key table loses to a TGA in a resource image, but
    // with both in a module the TXB is tested first and wins.
    for (const uint32_t kind : {ContainerKind::Directory, ContainerKind::ResourceImage, ContainerKind::Module,
                                ContainerKind::KeyTable}) {
        if (processed == kind)
            return RESTYPE_TXB;
        if (plain == kind)
            return RESTYPE_TGA;
    }
    return RESTYPE_NONE;
}

const char* CZyphraInterface::GetRIMDirectory() {
    return g_pExoResMan->GetResourceImageFolder().CStr();
}

int CZyphraInterface::AddResourceImageFile(const char* name, int background) {
    return g_pExoResMan->AddResourceImageFile(ImagePath(name), background, 0, 1);
}

int CZyphraInterface::RemoveResourceImageFile(const char* name) {
    return static_cast<int>(g_pExoResMan->RemoveResourceImageFile(ImagePath(name)));
}

int CZyphraInterface::GetResourceImageFileState(const char* name) {
    return static_cast<int>(g_pExoResMan->GetResourceImageFileState(ImagePath(name)));
}

int CZyphraInterface::ResourceImageFileExists(const char* name) {
    return g_pExoResMan->ResourceImageFileExists(ImagePath(name));
}

int CZyphraInterface::GetResourceImageFileSize(const char* name) {
    return static_cast<int>(g_pExoResMan->GetResourceImageFileSize(ImagePath(name)));
}

// Counts loans, not users: a resource that was handed out twice adds 1.
size_t CZyphraInterface::GetHolderCount() {
    return Loans().size();
}
