/** The states of the typing signal that the user sends. */
export const typingStates = { COMPOSING: 'composing', PAUSED: 'paused', INACTIVE: 'inactive' } as const;
