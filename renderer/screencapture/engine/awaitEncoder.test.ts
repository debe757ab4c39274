import { beforeEach, expect, it, vi } from 'vitest';
import { FakeRecorder } from '../testMedia';
import { awaitEncoder } from './awaitEncoder';

vi.mock('./framesOf', () => ({ nextFrame: async () => {} }));

/** How long it takes to create the encoder on a busy machine. */
const ENCODER_MS = 4000;

beforeEach(() => {
  vi.useFakeTimers();
});

/**
 * Starts a fake recorder, which writes nothing until it has an encoder and `neededMs` of audio. Returns how many
 * milliseconds of audio it has received.
 */
async function start(neededMs: number) {
  const recorder = new FakeRecorder({});
  recorder.start();
  const startedAt = Date.now();
  let heardMs = 0;
  let since = startedAt;
  const rest = () => {
    if (recorder.state === 'recording') heardMs += Date.now() - since;
    recorder.pause();
  };
  const goOn = () => {
    since = Date.now();
    recorder.resume();
  };
  const hasWritten = () => heardMs >= neededMs && Date.now() - startedAt >= ENCODER_MS;
  const ready = awaitEncoder({ recorder: recorder as never, tracks: [], hasWritten, rest, goOn });
  await Promise.all([ready, vi.advanceTimersByTimeAsync(10_000)]);
  return heardMs;
}

it('pauses the recorder while the video encoder is being created', async () => expect(await start(200)).toBe(250));

it('resumes the recorder for a moment if it has received too little audio to write anything', async () =>
  expect(await start(400)).toBe(500));
