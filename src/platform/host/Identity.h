#pragma once

// The names and identifiers of this program, for the system and for online services.

namespace Host {

inline constexpr char kProductName[] = "Brelvandor";
// Names the folders that belong to us. Lower case, safe in a path.
inline constexpr char kPathSafeName[] = "brelvandor";
inline constexpr char kBundleIdentifier[] = "org.brelvandor.game";
inline constexpr char kVersion[] = "1.0";
inline constexpr char kBuild[] = "1";

// The environment variable that names the folder with the game's data.
inline constexpr char kBundleVariable[] = "BRELVANDOR_BUNDLE";

// Keys of the preferences. The addresses are empty by default, and nothing is sent while they are.
inline constexpr char kPreferenceFullScreen[] = "FullScreen";
inline constexpr char kPreferenceDeviceModel[] = "DeviceModel";
inline constexpr char kPreferenceAnalyticsId[] = "AnalyticsId";
inline constexpr char kPreferencePushAddress[] = "PushAddress";
inline constexpr char kPreferenceCloudFolder[] = "CloudFolder";

} // namespace Host
