/*
 * Receives a stream of frames, a destination and an area in one message, pipes the cropped frames
 * across, and closes the worker when the pipe ends or fails.
 */
import type { Area } from '../../../common/captureRecords';

export interface CropRequest {
  frames: ReadableStream<VideoFrame>;
  cropped: WritableStream<VideoFrame>;
  visibleRect: Area;
}

/** Crops frames without copying pixels, by changing their visible area. */
self.addEventListener('message', ({ data: { frames, cropped, visibleRect } }: MessageEvent<CropRequest>) => {
  const crop = new TransformStream<VideoFrame, VideoFrame>({
    transform(frame, controller) {
      controller.enqueue(new VideoFrame(frame, { visibleRect }));
      // The new frame holds its own reference to the pixels, so the original must be released
      // here.
      frame.close();
    },
  });
  const end = () => self.close();
  frames.pipeThrough(crop).pipeTo(cropped).then(end, end);
});
