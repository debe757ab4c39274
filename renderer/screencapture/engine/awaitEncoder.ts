import { sleep } from '../../foundation/utils/timing';
import { nextFrame } from './framesOf';

const LONGEST_FIRST_FRAME_MS = 3000;
/** Milliseconds. The recorder processes audio in parts of a certain length. */
const FIRST_PART_MS = 250;
const LONGEST_REST_MS = 800;
const STEP_MS = 50;
const TRIES = 4;

export interface StartingRecorder {
  recorder: MediaRecorder;
  /** The video track, then the audio track. If the audio starts later than the video, nothing is written until then. */
  tracks: readonly MediaStreamTrack[];
  /** Returns true when a part of the video has been written. */
  hasWritten: () => boolean;
  /** Pauses the recorder. `goOn` resumes it. */
  rest: () => void;
  goOn: () => void;
}

/**
 * Pauses a new recorder until its encoder has written something. The encoder is created when the first frame arrives,
 * which can take seconds. Until then, further frames are dropped, and the video would stand still while its audio
 * continues.
 */
export async function awaitEncoder(starting: StartingRecorder): Promise<void> {
  const { recorder, tracks, hasWritten, rest, goOn } = starting;
  for (let tries = 0; tries < TRIES && recorder.state !== 'inactive'; tries++) {
    goOn();
    // A still screen provides a frame only when a new listener is added. The recorder receives this frame as well.
    const longestMs = tries === 0 ? LONGEST_FIRST_FRAME_MS : FIRST_PART_MS;
    for (const track of tracks) await nextFrame(track, longestMs).catch(() => {});
    await sleep(FIRST_PART_MS);
    if (hasWritten()) return;
    rest();
    const giveUpAt = Date.now() + LONGEST_REST_MS;
    while (recorder.state === 'paused' && Date.now() < giveUpAt) {
      recorder.requestData();
      await sleep(STEP_MS);
      if (hasWritten()) return;
    }
  }
}
