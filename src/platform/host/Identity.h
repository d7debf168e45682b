#pragma once

// The names and identifiers of this program, for the system and for online services.

namespace Host {

inline constexpr char ProductName[] = "Brelvandor";
// Names the folders that belong to us. Lower case, safe in a path.
inline constexpr char PathSafeName[] = "brelvandor";
inline constexpr char BundleIdentifier[] = "org.brelvandor.game";
inline constexpr char Version[] = "1.0";
inline constexpr char Build[] = "1";

// The environment variable that names the folder with the game's data.
inline constexpr char BundleVariable[] = "BRELVANDOR_BUNDLE";

// Keys of the preferences. The addresses are empty by default, and nothing is sent while they are.
inline constexpr char PreferenceFullScreen[] = "FullScreen";
inline constexpr char PreferenceDeviceModel[] = "DeviceModel";
inline constexpr char PreferenceAnalyticsId[] = "AnalyticsId";
inline constexpr char PreferencePushAddress[] = "PushAddress";
inline constexpr char PreferenceCloudFolder[] = "CloudFolder";

} // namespace Host
