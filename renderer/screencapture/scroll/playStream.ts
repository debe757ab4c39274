interface PlayTexts {
  late: string;
  /** Error message when the stream can't be played. Without it, the player's own error is thrown. */
  failed?: string;
}

/** Plays a stream in an invisible player. Resolves when the first frame is available. */
export async function playStream(
  stream: MediaStream,
  timeoutMs: number,
  { late, failed }: PlayTexts,
): Promise<HTMLVideoElement> {
  const video = Object.assign(document.createElement('video'), { muted: true, playsInline: true });
  let timer: ReturnType<typeof setTimeout> | undefined;
  const firstFrame = new Promise<void>((resolve, reject) => {
    video.addEventListener('loadeddata', () => resolve(), { once: true });
    timer = setTimeout(() => reject(new Error(late)), timeoutMs);
  });
  video.srcObject = stream;
  try {
    const playing = video.play().catch((failure) => {
      throw failed ? new Error(failed) : failure;
    });
    await Promise.race([firstFrame, playing.then(() => firstFrame)]);
    return video;
  } catch (failure) {
    video.srcObject = null;
    throw failure;
  } finally {
    clearTimeout(timer);
  }
}
