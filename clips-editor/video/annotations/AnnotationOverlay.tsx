import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { drawAnnotation } from '../../draw/drawAnnotation';
import styles from '../VideoEditor.module.css';
import type { Size } from './useVideoAnnotations';
import { annotationShapes, isVisibleAt, type VideoAnnotation } from './videoAnnotations';

interface AnnotationOverlayProps {
  records: readonly VideoAnnotation[];
  time: number;
  isPlaying: boolean;
  /** ID of the annotation whose text is being typed. It isn't drawn, because the text field is shown in its place. */
  typingId: string | undefined;
  size: Size;
  player: RefObject<HTMLVideoElement | null>;
}

/**
 * Returns the number of canvas pixels per CSS pixel. Uses the resolution of the screen or the video, whichever is
 * higher.
 */
function pixelsPerUnit(player: HTMLVideoElement | null): number {
  const ofClip = player?.clientWidth ? player.videoWidth / player.clientWidth : 1;
  return Math.max(devicePixelRatio, ofClip);
}

function draw(canvas: HTMLCanvasElement, player: HTMLVideoElement | null, shown: VideoAnnotation[], size: Size): void {
  const scale = pixelsPerUnit(player);
  const width = Math.max(1, Math.round(size.width * scale));
  const height = Math.max(1, Math.round(size.height * scale));
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
  const context = canvas.getContext('2d');
  if (!context) return;
  context.setTransform(scale, 0, 0, scale, 0, 0);
  context.clearRect(0, 0, size.width, size.height);
  const shapes = shown.flatMap((record) => annotationShapes(record, 1, 1));
  const frame = player?.videoWidth
    ? {
        image: player,
        scaleX: player.videoWidth / (player.clientWidth || player.videoWidth),
        scaleY: player.videoHeight / (player.clientHeight || player.videoHeight),
        offsetX: player.offsetLeft,
        offsetY: player.offsetTop,
        marks: shapes,
      }
    : null;
  for (const shape of shapes) drawAnnotation(context, shape, frame);
}

export function AnnotationOverlay({ records, time, isPlaying, typingId, size, player }: AnnotationOverlayProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const shownAt = (moment: number) => records.filter((one) => one.id !== typingId && isVisibleAt(one, moment));
  // Blurs and magnifiers copy pixels from the video. After a seek, they must be drawn again when the new frame arrives.
  const showsVideo = shownAt(time).some(({ type }) => type === 'blur' || type === 'magnifier');

  const redraw = useEffectEvent(() => {
    const moment = isPlaying ? (player.current?.currentTime ?? time) : time;
    if (canvas.current) draw(canvas.current, player.current, shownAt(moment), size);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: redraws when one of these changes
  useLayoutEffect(() => redraw(), [records, time, size, typingId, isPlaying]);
  useEffect(() => {
    const video = player.current;
    if (isPlaying || !showsVideo || !video) return;
    let request = 0;
    const next = () => {
      redraw();
      request = video.requestVideoFrameCallback(next);
    };
    request = video.requestVideoFrameCallback(next);
    return () => video.cancelVideoFrameCallback(request);
  }, [isPlaying, showsVideo, player]);
  useEffect(() => {
    if (!isPlaying) return;
    let frame = 0;
    const next = () => {
      redraw();
      frame = requestAnimationFrame(next);
    };
    frame = requestAnimationFrame(next);
    return () => cancelAnimationFrame(frame);
  }, [isPlaying]);
  return <canvas ref={canvas} className={styles.overlay} />;
}
