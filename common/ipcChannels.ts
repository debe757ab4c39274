export const ALLOWED_CHANNELS: readonly string[] = Object.freeze([]);
