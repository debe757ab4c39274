import { sleep } from '../../foundation/utils/timing';
import { nextFrame } from './framesOf';

const LONGEST_FIRST_PICTURE_MS = 3000;
/** The recorder writes nothing before it has sound as well, which it takes in parts of some length. */
const FIRST_PART_MS = 250;
const LONGEST_REST_MS = 2500;
const STEP_MS = 50;
const TRIES = 2;

export interface StartingRecorder {
  recorder: MediaRecorder;
  picture: MediaStreamTrack;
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
  const { recorder, picture, hasWritten, rest, goOn } = starting;
  await nextFrame(picture, LONGEST_FIRST_PICTURE_MS).catch(() => {});
  for (let tries = 0; tries < TRIES && recorder.state !== 'inactive'; tries++) {
    goOn();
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
