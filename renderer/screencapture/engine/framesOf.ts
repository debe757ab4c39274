/** The page runtime's own way to a track's frames, which its types don't know. */
declare const MediaStreamTrackProcessor: new (init: {
  track: MediaStreamTrack;
}) => { readable: ReadableStream<VideoFrame> };

export const framesOf = (track: MediaStreamTrack): ReadableStream<VideoFrame> =>
  new MediaStreamTrackProcessor({ track }).readable;

/** Resolves when the track gives a frame to whoever listens, or after that time without one. */
export async function nextFrame(track: MediaStreamTrack, longestMs: number): Promise<void> {
  const listener = track.clone();
  // Ends the frames as well. Left running, it would keep the device open.
  const timer = setTimeout(() => listener.stop(), longestMs);
  try {
    const { value } = await framesOf(listener).getReader().read();
    value?.close();
  } finally {
    clearTimeout(timer);
    listener.stop();
  }
}
