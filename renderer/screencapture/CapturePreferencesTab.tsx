/** The section "Screenshots" of the general preferences. */
export const CapturePreferencesTab = () => null;
