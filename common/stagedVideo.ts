/**
 * A page hands a recording over as a download of this name, which costs neither side any memory; the host puts the file
 * where it keeps what nobody has saved yet. A recording that is handed over again has the same name.
 */
export const stagedVideoName = (
  mimeType: string,
  recordingId = `${Date.now()}-${Math.floor(Math.random() * 1e9)}`,
): string => `staged-${recordingId}.${mimeType.includes('mp4') ? 'mp4' : 'webm'}`;

export const isStagedVideoName = (name: string): boolean => /^staged-[\w-]+\.(?:mp4|webm)$/.test(name);
