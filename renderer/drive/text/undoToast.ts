/**
 * Options for a toast with an Undo button. It is at the bottom, because it would otherwise cover the drive's buttons
 * for ten seconds.
 */
export const undoToast = { autoClose: 10_000, position: 'bottom-center' } as const;
