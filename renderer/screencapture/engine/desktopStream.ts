import type { Size } from '../captureSizes';

interface DesktopSize {
  minWidth?: number;
  maxWidth: number;
  minHeight?: number;
  maxHeight: number;
}

interface DesktopRequest extends DesktopSize {
  maxFrameRate?: number;
}

/**
 * Asks for a screen or a window by the id that the host lists it under. The page runtime knows these members, but its
 * types don't.
 */
export function desktopConstraints(sourceId: string, video: DesktopRequest, withAudio = false): MediaStreamConstraints {
  const source = { chromeMediaSource: 'desktop', chromeMediaSourceId: sourceId };
  return {
    audio: withAudio && { mandatory: source },
    video: { mandatory: { ...source, ...video } },
  } as MediaStreamConstraints;
}

export const exactSize = ({ width, height }: Size): DesktopSize => ({
  minWidth: width,
  maxWidth: width,
  minHeight: height,
  maxHeight: height,
});
