#pragma once

// Reports which screens the player sees. Called on the main thread.

// Each identifier switches one service on; null, or an empty tracking identifier, leaves it off. Reports the
// screen "Main Menu".
void PLX_AnalyticsInit(const char* trackingIdentifier, const char* socialToken, const char* secondKey);

// Does nothing without a tracking identifier.
void PLX_AnalyticsTrackScreen(const char* name);
