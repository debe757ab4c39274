/**
 * `as const` keeps each value's literal type instead of `string`.
 */
export const typingStates = { COMPOSING: 'composing', PAUSED: 'paused', INACTIVE: 'inactive' } as const;
