/*
 * Runs the cloud engine over real WebSocket connections against a relay server in the same
 * process, and checks how it connects, reconnects, falls back and stops. The server records the
 * tickets, commands and audio that arrive, while the engine's transcript events collect in
 * `heard`. A new server is listening before each test starts, and the tests that use an engine
 * build it with `createEngine` before they call `start`. Network events arrive at their own pace,
 * so the tests wait for a visible result of one step before they take the next. The last test
 * calls the speaker labels directly.
 */
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type WebSocket, WebSocketServer } from 'ws';
import type { TranscriptEvent } from '../../../../../common/zozuri/zozuriRecords';
import { type CloudEngineOptions, createCloudEngine } from './createCloudEngine';
import { PROTOCOL_NAME } from './relayConnection';
import { createSpeakerLabels } from './speakerLabels';

const silentLog = { info: vi.fn(), warn: vi.fn(), error: vi.fn() };

/**
 * A fake relay server. In these tests, each chunk of audio contains a word as text, so that the server can list what it
 * has received.
 */
class Relay {
  readonly server = new WebSocketServer({ port: 0, host: '127.0.0.1' });
  readonly sockets: WebSocket[] = [];
  readonly tickets: string[] = [];
  readonly commands: Record<string, unknown>[] = [];
  /** The audio that arrived through each connection. In these tests, each piece of audio is a word as text. */
  readonly words: string[][] = [];
  /**
   * A value above 0 makes the engine keep sent audio until it is confirmed. Without that, there
   * would be nothing to send again.
   */
  ackMs = 500;
  isMute = false;

  constructor() {
    this.server.on('connection', (socket, request) => {
      const protocols = String(request.headers['sec-websocket-protocol']).split(',');
      this.tickets.push(protocols.at(-1)?.trim() ?? '');
      this.sockets.push(socket);
      // Each connection writes to its own list, so audio that arrives late through an old
      // connection isn't counted for the new one.
      const words: string[] = [];
      this.words.push(words);
      socket.on('message', (data: Buffer) => {
        // The first 8 bytes are a header. Byte 0 is 0 for audio, and byte 1 tells the microphone
        // from the computer's sound.
        const payload = data.subarray(8);
        if (data[0] === 0) {
          words.push(`${data[1] ? 'mic' : 'system'} ${payload.toString('utf8').trim()}`);
          return;
        }
        const command = JSON.parse(payload.toString('utf8'));
        this.commands.push(command);
        if (command.cmd === 'start' && !this.isMute) {
          this.say({ event: 'ready', provider: 'house', protocol: 1, ackMs: this.ackMs }, socket);
        }
        if (command.cmd === 'stop') {
          // This is far more than any test sends, so it confirms all audio that is still open. It
          // must arrive before the socket closes, or the engine would report that audio as a gap.
          this.say({ event: 'ack', received: { mic: 1e9, system: 1e9 } }, socket);
          this.say({ event: 'segment', text: 'goodbye', isFinal: true, source: 'mic' }, socket);
          socket.close();
        }
      });
    });
  }

  get url() {
    return `ws://127.0.0.1:${(this.server.address() as AddressInfo).port}`;
  }

  say(event: Record<string, unknown>, socket = this.sockets.at(-1)) {
    socket?.send(JSON.stringify(event));
  }

  end() {
    for (const socket of this.server.clients) socket.terminate();
    this.server.close();
  }
}

let relay: Relay;
let heard: TranscriptEvent[];
let engine: ReturnType<typeof createCloudEngine>;

beforeEach(async () => {
  relay = new Relay();
  heard = [];
  await once(relay.server, 'listening');
});
afterEach(async () => {
  // Cutting the sockets first means that a `stop` that is still waiting for the relay ends with
  // the close, not after its grace period of 6 seconds.
  relay.end();
  await engine.stop();
});

function createEngine(options: CloudEngineOptions = {}) {
  engine = createCloudEngine({
    log: silentLog,
    onTranscript: (event) => heard.push(event),
    // Numbers the ticket after the connection it will open: with one ticket recorded, the next is
    // `ticket-2`.
    getTicket: async () => `ticket-${relay.tickets.length + 1}`,
    ...options,
  });
  return engine;
}

const start = () => engine.start({ relayUrl: relay.url, ticket: 'ticket-1', vocabulary: ['Ann'], sessionId: 's' });
/** Returns fake audio that contains a word as text. It is loud enough to count as speech, so its loss is reported. */
const sound = (word: string) => Buffer.from(word.padEnd(10));
const texts = () => heard.map((event) => (event.gap ? 'gap' : event.text));

test('when the connection to the relay server breaks, audio that the server has not confirmed is sent again', async () => {
  const onReconnected = vi.fn();
  const { feedAudio, isReady, isReconnecting } = createEngine({ onReconnected });
  const starting = start();
  // The engine is still connecting, so this audio waits and is sent first once the relay is ready.
  feedAudio('mic', sound('early'));
  await starting;
  feedAudio('mic', sound('one'));
  feedAudio('system', sound('two'));
  await vi.waitFor(() => expect(relay.words[0]).toEqual(['mic early', 'mic one', 'system two']));
  relay.say({ event: 'segment', text: 'early o', isFinal: false, source: 'mic' });
  // Each word is 10 bytes. For the microphone, 15 covers "early" (0 to 10) but only half of "one"
  // (10 to 20), so "one" stays unconfirmed as a whole. For the computer's sound, 10 covers "two".
  relay.say({ event: 'ack', received: { mic: 15, system: 10 } });
  await vi.waitFor(() => expect(heard).toHaveLength(1));
  feedAudio('mic', sound('three'));
  await vi.waitFor(() => expect(relay.words[0]).toHaveLength(4));

  relay.sockets[0]?.terminate();
  // The next word must be fed while there is no connection, so that it takes the path of waiting
  // audio.
  await vi.waitFor(() => expect(isReconnecting()).toBe(true));
  feedAudio('system', sound('four'));
  await vi.waitFor(() => expect(isReady()).toBe(true));
  feedAudio('mic', sound('five'));

  await vi.waitFor(() => expect(relay.words[1]).toEqual(['mic one', 'mic three', 'system four', 'mic five']));
  expect(onReconnected).toHaveBeenCalledOnce();
  expect(relay.tickets).toEqual(['bearer.ticket-1', 'bearer.ticket-2']);
  expect(relay.commands).toEqual([
    { cmd: 'start', sessionId: 's', language: 'en', keywords: ['Ann'], sources: ['mic', 'system'] },
    { cmd: 'start', sessionId: 's', language: 'en', keywords: ['Ann'], sources: ['mic', 'system'], reconnect: true },
  ]);
  // When the connection broke, this line was still unfinished. Its text so far must be kept.
  expect(heard).toMatchObject([{ isFinal: false }, { text: 'early o', isFinal: true, recovered: true }]);
  await engine.stop();
  // There is no "gap" here, because the audio was either confirmed or sent again and confirmed at
  // the stop.
  expect(texts()).toEqual(['early o', 'early o', 'goodbye']);
});

test('when the relay server asks for a new connection, the rest of the current transcript line still arrives through the old connection', async () => {
  createEngine();
  await start();
  relay.say({ event: 'segment', text: 'half a', isFinal: false, source: 'system', speaker: 1 });
  relay.say({ event: 'reconnect', reason: 'deploy' });
  // Until the request has been handled, `isReady` is still true for the old connection. Waiting
  // for the second socket first rules that out.
  await vi.waitFor(() => expect(relay.sockets).toHaveLength(2));
  await vi.waitFor(() => expect(engine.isReady()).toBe(true));
  relay.say({ event: 'segment', text: 'half a line', isFinal: true, source: 'system', speaker: 1 }, relay.sockets[0]);
  await vi.waitFor(() => expect(texts()).toEqual(['half a', 'half a line']));
  relay.say({ event: 'segment', text: 'next', isFinal: true, source: 'system', speaker: 1 });
  await vi.waitFor(() => expect(heard).toHaveLength(3));
  // Speaker 1 of the second connection gets a new label, because speaker numbers count only within
  // one connection.
  expect(heard.map((event) => !event.gap && event.speaker)).toEqual(['A', 'A', 'B']);
  relay.sockets[0]?.close();
});

test('when the relay server refuses to continue, reports a gap in the transcript and asks for another transcription engine', async () => {
  const onFallback = vi.fn();
  const { feedAudio, isActive } = createEngine({ onFallback });
  await start();
  const second = Buffer.alloc(32_000);
  // One sample of 2000 is above the audible peak of 400. With nothing but zeros, the loss would
  // count as silence and no gap would be reported.
  second.writeInt16LE(2000, 500);
  feedAudio('mic', second);
  relay.say({ event: 'fallback', reason: 'quota' });
  await vi.waitFor(() => expect(onFallback).toHaveBeenCalledWith('relay:quota'));
  expect(heard).toMatchObject([{ gap: true, sources: ['mic'], reason: 'connection' }]);
  const [gap] = heard;
  // 32,000 bytes at 32 bytes per millisecond are 1000 ms.
  expect(gap?.gap && (gap.endAt ?? 0) - gap.startAt).toBe(1000);
  expect(isActive()).toBe(false);
  expect(feedAudio('mic', second)).toBe(false);
});

test('when the first connection to the relay server fails, reports the error and asks for another transcription engine', async () => {
  const onFallback = vi.fn();
  relay.isMute = true;
  createEngine({ onFallback, connectTimeoutMs: 200 });
  await expect(start()).rejects.toThrow('relay did not become ready in 200 ms');
  expect(onFallback.mock.calls).toEqual([['connect_timeout']]);
  await expect(engine.start({ relayUrl: 'ws://127.0.0.1:1', ticket: 't' })).rejects.toThrow();
  expect(onFallback).toHaveBeenLastCalledWith('connect_error');
  // A missing ticket is refused before a new run is created, so this call doesn't ask for a
  // fallback.
  await expect(engine.start({ relayUrl: relay.url, ticket: null })).rejects.toThrow('cloud relay ticket missing');
});

test('after four failed attempts to reconnect to the relay server, asks for another transcription engine', async () => {
  // Only these timers are faked, because the real sockets still need the rest of the event loop.
  // `Date` must move along with them, since the engine counts losses within a window of 60
  // seconds.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const onFallback = vi.fn();
  const onReconnecting = vi.fn();
  createEngine({ onFallback, onReconnecting, getTicket: async () => null });
  await start();
  relay.say({ event: 'exiting' });
  // The engine closes its socket and sets the first reconnect timer in the same step, so after
  // this event the timer exists.
  await once(relay.sockets[0] as WebSocket, 'close');
  // These are the four delays, 8750 ms in all. Each ends without a ticket and counts as another
  // loss, and the fifth loss finds no delay left.
  await vi.advanceTimersByTimeAsync(250 + 1000 + 2500 + 5000);
  vi.useRealTimers();
  expect(onReconnecting.mock.calls).toEqual([
    ['relay:exiting', 1],
    ['no_ticket', 2],
    ['no_ticket', 3],
    ['no_ticket', 4],
  ]);
  expect(onFallback.mock.calls).toEqual([['reconnect_exhausted:no_ticket']]);
});

test('labels speakers in the order in which they are first heard', () => {
  const label = createSpeakerLabels();
  expect([label(1, 5, null), label(1, 'x', ''), label(1, 5, null), label(2, 5, null), label(2, 5, 'set')]).toEqual([
    'A',
    'B',
    'A',
    'C',
    'D',
  ]);
  const later = Array.from({ length: 702 }, (_, speaker) => label(3, speaker, null));
  // Four labels are already taken, so index 21 is the 26th label and index 697 the 702nd (26 + 26
  // × 26). After "ZZ", the labels start again at "AA", so they are no longer unique.
  expect([later[21], later[22], later[697], later[698]]).toEqual(['Z', 'AA', 'ZZ', 'AA']);
  expect(PROTOCOL_NAME).toBe('vuzirodez.transcription.v1');
});
