import { FRAMES_PER_SECOND } from '../../common/recordingFormat';
import { offsetAnnotations, type VideoAnnotation } from './annotations/videoAnnotations';
import { type ClipSegment, wholeClipSegments } from './segments/clipSegments';

/** An edited video, as passed to the save callbacks. */
export interface VideoSavePayload {
  /** Coordinates are in pixels of the video at its displayed size, which is `renderWidth` × `renderHeight`. */
  annotations: VideoAnnotation[];
  renderWidth: number;
  renderHeight: number;
  /** The kept parts, in seconds of the original video. */
  segments: ClipSegment[];
  sourceDuration: number;
  fpsHint: number;
}

export function buildSavePayload(
  player: HTMLVideoElement,
  annotations: readonly VideoAnnotation[],
  segments: ClipSegment[],
  sourceDuration: number,
): VideoSavePayload {
  return {
    annotations: offsetAnnotations(annotations, player.offsetLeft, player.offsetTop),
    renderWidth: player.clientWidth || player.videoWidth || 1,
    renderHeight: player.clientHeight || player.videoHeight || 1,
    segments: segments.length > 0 ? segments : wholeClipSegments(sourceDuration),
    sourceDuration,
    fpsHint: FRAMES_PER_SECOND,
  };
}
