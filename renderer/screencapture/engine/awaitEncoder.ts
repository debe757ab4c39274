import { sleep } from '../../foundation/utils/timing';
import { nextFrame } from './framesOf';

const LONGEST_FIRST_FRAME_MS = 3000;
/** The recorder takes sound in parts of some length. */
const FIRST_PART_MS = 250;
const LONGEST_REST_MS = 800;
const STEP_MS = 50;
const TRIES = 4;

export interface StartingRecorder {
  recorder: MediaRecorder;
  /** The picture, then its sound: nothing is written before a sound that is later than the picture. */
  tracks: readonly MediaStreamTrack[];
  /** Something of the film is there. */
  hasWritten: () => boolean;
  /** Pauses the recorder, and lets it go on. */
  rest: () => void;
  goOn: () => void;
}

/**
 * A recorder makes its encoder when the first picture comes, and drops the next ones until that is done, up to seconds
 * later: the film would stand still while its sound goes on. So the recorder rests until the encoder has written something.
 */
export async function awaitEncoder(starting: StartingRecorder): Promise<void> {
  const { recorder, tracks, hasWritten, rest, goOn } = starting;
  for (let tries = 0; tries < TRIES && recorder.state !== 'inactive'; tries++) {
    goOn();
    // A screen that stands still gives a picture when another listener comes, and the recorder gets it as well.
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
