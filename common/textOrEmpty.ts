/**
 * Replaces anything but a string with an empty string, without converting: 5 gives an empty
 * string, not "5".
 */
export const textOrEmpty = (value: unknown): string => (typeof value === 'string' ? value : '');
