import { sleep } from '../../foundation/utils/timing';
import { nextFrame } from './framesOf';

const LONGEST_FIRST_FRAME_MS = 3000;
/** Milliseconds for which a new recorder runs before it is paused. With less audio, it might write nothing. */
const FIRST_PART_MS = 250;
/**
 * Time limit for the video encoder. On a busy machine, it takes 2 to 4 seconds. If the recorder is resumed earlier, the
 * video begins with a still image that lasts as long as the pause.
 */
const LONGEST_REST_MS = 5000;
const STEP_MS = 50;
const TRIES = 2;

export interface StartingRecorder {
  recorder: MediaRecorder;
  /** The video track, then the audio track. The recorder writes nothing until both have started. */
  tracks: readonly MediaStreamTrack[];
  hasWritten: () => boolean;
  /** Pauses the recorder. `goOn` resumes it. */
  rest: () => void;
  goOn: () => void;
}

/**
 * Pauses a new recorder until its video encoder exists, which can take seconds. Otherwise, the video would begin with a
 * still image, because frames are dropped during this time but the audio continues.
 */
export async function awaitEncoder(starting: StartingRecorder): Promise<void> {
  const { recorder, tracks, hasWritten, rest, goOn } = starting;
  for (let tries = 0; tries < TRIES && recorder.state !== 'inactive'; tries++) {
    goOn();
    // While the screen doesn't change, the recorder gets no frames. `nextFrame` adds another reader to the track, which
    // triggers a frame.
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
