/** The client doesn't hear calls or dictation yet. What would begin or set that isn't offered. */
export const canListen: boolean = false;
