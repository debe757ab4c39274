/**
 * Returns the file name of a recording that a page passes to the host as a download, which needs no memory for the
 * whole video. The host stores it with the unsaved captures. The same `recordingId` gives the same name when the page
 * sends the recording again.
 */
export const stagedVideoName = (
  mimeType: string,
  recordingId = `${Date.now()}-${Math.floor(Math.random() * 1e9)}`,
): string => `staged-${recordingId}.${mimeType.includes('mp4') ? 'mp4' : 'webm'}`;

export const isStagedVideoName = (name: string): boolean => /^staged-[\w-]+\.(?:mp4|webm)$/.test(name);
