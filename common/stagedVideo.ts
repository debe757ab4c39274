/**
 * A page hands a recording over as a download of this name, which costs neither side any memory; the host puts the file
 * where it keeps what nobody has saved yet.
 */
export const stagedVideoName = (mimeType: string): string =>
  `staged-${Date.now()}-${Math.floor(Math.random() * 1e9)}.${mimeType.includes('mp4') ? 'mp4' : 'webm'}`;

export const isStagedVideoName = (name: string): boolean => /^staged-\d+-\d+\.(?:mp4|webm)$/.test(name);
