/** A class of Chromium that is missing in the TypeScript types. Reads the frames of a track. */
declare const MediaStreamTrackProcessor: new (init: {
  track: MediaStreamTrack;
}) => { readable: ReadableStream<VideoFrame> };

export const framesOf = (track: MediaStreamTrack): ReadableStream<VideoFrame> =>
  new MediaStreamTrackProcessor({ track }).readable;

/** Resolves when the track provides a frame, or after the time limit. */
export async function nextFrame(track: MediaStreamTrack, longestMs: number): Promise<void> {
  const listener = track.clone();
  // If no frame arrives in time, stopping the cloned track ends the wait.
  const timer = setTimeout(() => listener.stop(), longestMs);
  try {
    const { value } = await framesOf(listener).getReader().read();
    value?.close();
  } finally {
    clearTimeout(timer);
    listener.stop();
  }
}
