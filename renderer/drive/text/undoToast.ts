/** The notice of a change that can be taken back from it. At the top it would lie on the drive's buttons for as long. */
export const undoToast = { autoClose: 10_000, position: 'bottom-center' } as const;
