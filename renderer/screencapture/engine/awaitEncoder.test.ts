import { beforeEach, expect, it, vi } from 'vitest';
import { FakeRecorder } from '../testMedia';
import { awaitEncoder } from './awaitEncoder';

vi.mock('./framesOf', () => ({ nextFrame: async () => {} }));

const ENCODER_MS = 900;

beforeEach(() => {
  vi.useFakeTimers();
});

/** A recorder that writes once its encoder is made, if it has got something to write by then. */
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

it('keeps the recorder resting while its encoder is made', async () => expect(await start(200)).toBe(250));

it('gives it more when the first part was too short to write', async () => expect(await start(400)).toBe(500));
