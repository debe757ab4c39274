/** Options for a toast with an Undo button. At the top, it would cover the drive's buttons for ten seconds. */
export const undoToast = { autoClose: 10_000, position: 'bottom-center' } as const;
