// Strokes of a brush on a volume. One that is not open is an error.
#pragma once
#include "terrain/volumes/volume.h"

namespace terrain::TerrainVolumeEditor {

// Stands before each library call below, so a closed volume throws and the library never gets its
// handle. The handle is read anew for each stroke and not kept.
inline VolumeHandle opened(const Volume& volume) {
    if (!volume.data() || volume.data()->IsVolumeHandleNull()) throw stage::NotSupported("The volume is not open.");
    return *volume.data()->volumeHandle();
}

inline void SculptTerrainVolume(const Volume& volume, const Brush& brush) {
    TerrafelDLL::SculptTerrainVolume(opened(volume), brush);
}
// One entry serves both directions: the sign of the brush's amount decides, and doHandleOperator
// negates it to subtract.
inline void AddOrSubtractTerrainVolume(const Volume& volume, const Brush& brush) {
    TerrafelDLL::AddOrSubtractTerrainVolume(opened(volume), brush);
}
// Here too a negated amount means eroding.
inline void GrowOrErodeTerrainVolume(const Volume& volume, const Brush& brush) {
    TerrafelDLL::GrowOrErodeTerrainVolume(opened(volume), brush);
}
inline void BlurTerrainVolume(const Volume& volume, const Brush& brush) {
    TerrafelDLL::BlurTerrainVolume(opened(volume), brush);
}
// Chosen by its second argument: it blurs a given region, with no brush to shape or weigh the
// work.
inline void BlurTerrainVolume(const Volume& volume, const Region& region) {
    TerrafelDLL::BlurTerrainVolumeRegion(opened(volume), region);
}
inline void PaintTerrainVolume(const Volume& volume, const Brush& brush) {
    TerrafelDLL::PaintTerrainVolume(opened(volume), brush);
}
inline void BulldozeTerrainVolume(const Volume& volume, const Brush& brush) {
    TerrafelDLL::BulldozeTerrainVolume(opened(volume), brush);
}

} // namespace terrain::TerrainVolumeEditor
