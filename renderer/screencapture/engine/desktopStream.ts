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
 * Returns constraints that request a screen or window by its ID in the host's list. Chromium supports them, but they
 * are missing in the TypeScript types.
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
