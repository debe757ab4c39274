import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { PassThrough } from 'node:stream';
import { afterEach, expect, test, vi } from 'vitest';
import type { TranscriptEvent } from '../../../../common/zozuri/zozuriRecords';
import { createWhisperEngine } from './createWhisperEngine';
import { thresholdArguments, vocabularyPrompt } from './whisperArguments';

const silentLog = { info: vi.fn(), warn: vi.fn(), error: vi.fn() };
const heard: TranscriptEvent[] = [];
let engine: ReturnType<typeof createWhisperEngine> | undefined;

// Stopping the engine lets a child process that is still running end. `heard` is emptied in place
// because the `onTranscript` callbacks hold this same array.
afterEach(() => {
  engine?.stop();
  heard.length = 0;
});

/**
 * A fake speech program. It returns each message that it receives as a transcript line, and crashes when it receives
 * "die".
 */
const PROGRAM = `
const say = (event) => process.stdout.write(JSON.stringify(event) + '\\n');
say({ event: 'hello' });
console.log('no event');
say({ event: 'ready', model: process.argv.slice(1).join(' ') });
let read = Buffer.alloc(0);
process.stdin.on('data', (more) => {
  read = Buffer.concat([read, more]);
  while (read.length >= 8 && read.length >= 8 + read.readUInt32LE(4)) {
    const end = 8 + read.readUInt32LE(4);
    const text = read.toString('utf8', 8, end);
    if (text === 'die') process.exit(3);
    const source = read[1] ? 'mic' : 'system';
    say({ event: 'segment', text: read[0] + ' ' + text, isFinal: !text.endsWith('…'), source, startMs: 5 });
    read = read.subarray(end);
  }
});
process.stdin.on('end', () => say({ event: 'segment', text: 'last words', isFinal: true }));
`;

/**
 * Remembers the engine in `engine`, so that `afterEach` can stop it even when an expectation fails
 * halfway through a test.
 */
function createEngine(program = PROGRAM) {
  engine = createWhisperEngine({
    log: silentLog,
    onTranscript: (event) => heard.push(event),
    // The `--` keeps Node from reading `--model` and the other engine arguments as its own
    // options.
    spawn: (_path, args) => spawn(process.execPath, ['-e', program, '--', ...args], { stdio: 'pipe' }),
  });
  return engine;
}

const texts = () => heard.map((event) => (event.gap ? `gap: ${event.reason}` : event.text));
const paths = { sidecarPath: 'speech', modelPath: 'model' };

// The digit before each text is the frame kind that the fake program read: 0 for audio, 1 for a
// command. `stop` clears the current process at once, so `isActive` is false while the old process
// still answers the remaining frames. It says "last words" only when its stdin ends.
test('transcribes the microphone and the other participants, and still reports the last line after a stop', async () => {
  const { start, feedAudio, flush, stop, isActive } = createEngine();
  expect(feedAudio('mic', Buffer.from('early'))).toBe(false);
  await start({ ...paths, language: 'de' });
  feedAudio('mic', Buffer.from('one'));
  feedAudio('system', Buffer.from('two'));
  flush();
  stop();
  expect(isActive()).toBe(false);
  await vi.waitFor(() => expect(texts()).toContain('last words'));
  expect(texts()).toEqual(['0 one', '0 two', '1 {"cmd":"flush"}', '1 {"cmd":"stop"}', 'last words']);
  // The segment names no language, so the line takes "de" from the start options. It has no
  // `endMs` either, so `endMs` and `endedAt` must be absent.
  expect(heard[1]).toEqual({
    text: '0 two',
    isFinal: true,
    source: 'system',
    languages: ['de'],
    detectedLanguage: 'de',
    startMs: 5,
  });
});

// A text that ends in "…" comes back as an unfinished line, which the engine reports again with
// `recovered` when the process closes. That report and the reset of `isReady` happen in the same
// close handler, so the next round really waits for the new process.
test('restarts the speech program after the first two crashes, but reports an error and a gap in the transcript after the third', async () => {
  const { start, feedAudio, isActive, isReady } = createEngine();
  const recovered = () => heard.filter((event) => !event.gap && event.recovered);
  await start(paths);
  for (const [crashes, life] of ['first', 'second', 'third'].entries()) {
    await vi.waitFor(() => expect(isReady()).toBe(true));
    feedAudio('mic', Buffer.from(`${life}…`));
    await vi.waitFor(() => expect(texts()).toContain(`0 ${life}…`));
    feedAudio('mic', Buffer.from('die'));
    // Reported at the moment when the engine loses the speech program.
    await vi.waitFor(() => expect(recovered()).toHaveLength(crashes + 1));
  }
  await vi.waitFor(() => expect(heard.at(-1)).toMatchObject({ gap: true, endAt: null, reason: 'engine' }));
  expect(heard.at(-2)).toMatchObject({ isError: true, text: expect.stringContaining('stopped unexpectedly') });
  // The speech program has crashed three times, each time with an unfinished line. The text of these lines must be
  // kept.
  expect(recovered()).toHaveLength(3);
  // Three unfinished lines, the same three recovered, one error and one gap make 8. "die" adds
  // nothing, because the fake program exits before it answers.
  expect(heard).toHaveLength(8);
  expect(isActive()).toBe(false);
});

/** A fake speech program that does nothing by itself. When the engine wants to kill the program, `kill` is called. */
function stillProgram(kill: () => unknown) {
  // `resume` discards what the engine writes, so the unread audio doesn't pile up in the stream.
  const streams = { stdin: new PassThrough().resume(), stdout: new PassThrough(), stderr: new PassThrough() };
  return Object.assign(new EventEmitter(), streams, { kill }) as unknown as ChildProcessWithoutNullStreams & {
    stdout: PassThrough;
  };
}

// This program never emits `close`, so only the timers can settle the stop: 15 s until the kill
// and 3 s after it, which is 18 s and within the 20 s advanced here.
test('a speech program that cannot be killed does not block later meetings', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { start, stop } = createWhisperEngine({ log: silentLog, spawn: () => stillProgram(() => false) });
  // `start` spawns the program before it first waits, so the `stop` below already finds a process.
  // The start itself stays pending and can't be awaited.
  void start(paths);
  const stopped = vi.fn();
  void stop().then(stopped);
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  expect(stopped).toHaveBeenCalled();
});

test.each([
  ['before', 0],
  ['after', 14_000],
])(
  'after a stop, the last lines are still reported, and audio that was not transcribed becomes a gap (speech program ready %s the stop)',
  async (_when, loadingMs) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] });
    // Killing the program closes it with a signal. The engine needs that signal to report a gap
    // for a stopped process.
    const end = vi.fn(() => program.emit('close', null, 'SIGKILL'));
    const program = stillProgram(end);
    const write = async (event: object) => {
      program.stdout.write(`${JSON.stringify(event)}\n`);
      // `setImmediate` isn't faked, so this gives the stream and the line reader a real turn to
      // deliver the event.
      await new Promise(setImmediate);
    };
    const { start, feedAudio, stop } = createWhisperEngine({
      log: silentLog,
      onTranscript: (event) => heard.push(event),
      spawn: () => program,
    });
    // If the program becomes ready only after the stop, the start is rejected when the program
    // closes. The `catch` keeps this from failing the test.
    const started = start(paths).catch(() => {});
    if (!loadingMs) await write({ event: 'ready' });
    const startedAt = Date.now();
    for (let second = 1; second <= 12; second++) {
      vi.advanceTimersByTime(1000);
      // 32,000 bytes are one second of audio: 16,000 samples of 2 bytes. Twelve rounds therefore
      // end at second 12.
      feedAudio('mic', new Uint8Array(32_000));
    }
    const stopping = stop();
    vi.advanceTimersByTime(loadingMs);
    if (loadingMs) await write({ event: 'ready' });
    // Each pause of 14 s stays below the 15 s limit, and each output restarts that limit. The
    // program thus survives 70 s of slow transcription after the stop.
    for (let second = 2; second <= 10; second += 2) {
      vi.advanceTimersByTime(14_000);
      await write({
        event: 'segment',
        text: `until ${second}`,
        isFinal: true,
        source: 'mic',
        startMs: 0,
        endMs: second * 1000,
      });
    }
    expect(end).not.toHaveBeenCalled();
    vi.advanceTimersByTime(15_000);
    await Promise.all([stopping, started]);
    const times = heard.map((event) =>
      Math.round(((event.gap ? event.startAt : (event.endedAt ?? 0)) - startedAt) / 1000),
    );
    // Five lines end at seconds 2 to 10. The sixth event is the gap, which starts where the last
    // line ended and runs to second 12.
    expect(times).toEqual([2, 4, 6, 8, 10, 10]);
    expect(heard.at(-1)).toMatchObject({ gap: true, endAt: startedAt + 12_000, reason: 'engine' });
    vi.useRealTimers();
  },
);

// A program that was never ready is neither restarted nor given a gap, so `heard` stays empty. The
// last program only waits for its stdin to end, which `stop` brings about.
test('the start fails if there is no speech model, or if the speech program ends or is stopped before it is ready', async () => {
  await expect(createEngine().start({ ...paths, modelPath: null })).rejects.toThrow('whisper model path missing');
  await expect(createEngine('process.exit(7)').start(paths)).rejects.toThrow('during startup (code 7)');
  const { start, stop } = createEngine('process.stdin.resume()');
  const starting = expect(start(paths)).rejects.toThrow('during startup');
  stop();
  await starting;
  expect(heard).toEqual([]);
});

test('passes no duplicate terms and no invalid thresholds to the speech program', () => {
  expect(vocabularyPrompt('Ann, bob ,  ANN,Data   Grid', silentLog)).toBe('Ann, bob, Data Grid');
  // The first term exceeds 400 characters, and the terms after it are dropped too, even though
  // "short" would fit.
  expect(vocabularyPrompt(['x'.repeat(401), 'short'], silentLog)).toBe('');
  const env = { ZOZURI_NO_SPEECH_THRESHOLD: '0.4', ZOZURI_LOGPROB_THRESHOLD: '0.5' };
  expect(thresholdArguments(env, silentLog)).toEqual(['--no-speech-threshold', '0.4']);
});
