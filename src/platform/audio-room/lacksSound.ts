export const hasLiveSound = 'RTCPeerConnection' in globalThis;

/** Some browsers have no way for live sound, such as Safari in lockdown mode. Tests have no browser at all, and miss nothing. */
export const lacksSound = 'document' in globalThis && !hasLiveSound;
