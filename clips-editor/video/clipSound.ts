import { editorLog } from '../editorLog';

interface ClipSound {
  /** None where the clip is silent, or its sound can't be had. */
  tracks: MediaStreamTrack[];
  close: () => void;
}

type CapturingPlayer = HTMLVideoElement & { captureStream?: () => MediaStream };

const silence: ClipSound = { tracks: [], close() {} };

function hasSound(player: CapturingPlayer): boolean {
  const stream = player.captureStream?.();
  if (!stream) return false;
  const { length } = stream.getAudioTracks();
  for (const track of stream.getTracks()) track.stop();
  return length > 0;
}

/** Leads a player's sound into tracks that can be recorded, and away from the speakers. */
export async function openClipSound(player: HTMLVideoElement): Promise<ClipSound> {
  try {
    if (!hasSound(player)) return silence;
    if (typeof AudioContext === 'undefined') {
      player.muted = true;
      return silence;
    }
    const context = new AudioContext();
    const close = () => void context.close().catch(() => {});
    try {
      const destination = context.createMediaStreamDestination();
      context.createMediaElementSource(player).connect(destination);
      // Where it may not start yet, it does so with the first sound.
      await context.resume().catch(() => {});
      return { tracks: destination.stream.getAudioTracks(), close };
    } catch (error) {
      close();
      throw error;
    }
  } catch (error) {
    editorLog.warn('[screencapture/videoExport]', 'audio routing failed; exporting without audio', error);
    player.muted = true;
    return silence;
  }
}
