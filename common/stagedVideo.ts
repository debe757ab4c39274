/**
 * Returns the file name under which a page sends a recording to the host. Recordings are sent as downloads, because a
 * message would need memory for the whole video. Without a `recordingId`, each call returns a new name.
 */
export const stagedVideoName = (
  mimeType: string,
  recordingId = `${Date.now()}-${Math.floor(Math.random() * 1e9)}`,
): string => `staged-${recordingId}.${mimeType.includes('mp4') ? 'mp4' : 'webm'}`;

export const isStagedVideoName = (name: string): boolean => /^staged-[\w-]+\.(?:mp4|webm)$/.test(name);
