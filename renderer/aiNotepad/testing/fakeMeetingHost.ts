/*
 * Puts a fake `zozuri` and a fake `ipc` into `KV.api` and returns the controls with which a test
 * plays the host. On `zozuri`, calls whose name begins with "on" subscribe a listener; the others
 * are recorded in `said` and answered from `handlers`. Both objects share one listener map, so
 * `tell` reaches the subscribers of either. Call the function before the code under test reads
 * `KV.api`, because each call replaces it.
 */
import { vi } from 'vitest';
import type { BridgeApi } from '../../../common/bridgeApi';
import type { CaptureState } from '../../../common/zozuri/zozuriRecords';
import { KV } from '../../foundation/KV';

type Listener = (payload?: unknown) => void;

const idle: CaptureState = {
  recording: false,
  paused: false,
  finishing: false,
  startedAt: null,
  pausedAt: null,
  pausedMs: 0,
  question: null,
  secondCall: null,
  silent: { mic: false, system: false },
  problems: [],
};

/**
 * Mocks the host in tests of the meeting assistant. `begin` and `end` simulate a recording, and `handOver` sends the
 * finished recording to the page.
 */
export function fakeMeetingHost() {
  const listeners = new Map<string, Set<Listener>>();
  const said: Array<[name: string, ...values: unknown[]]> = [];
  let state = idle;
  let isRunning = false;

  const tell = (event: string, payload?: unknown) => {
    // Iterates over a copy, so a listener that subscribes or unsubscribes while it is called does
    // not change this round.
    for (const listener of [...(listeners.get(event) ?? [])]) listener(payload);
  };
  const on = (event: string, listener: Listener) => {
    const known = listeners.get(event) ?? new Set();
    listeners.set(event, known.add(listener));
    return () => void known.delete(listener);
  };

  const handlers: Record<string, () => unknown> = {
    start() {
      const alreadyRunning = isRunning;
      isRunning = true;
      // The first start answers { ok: true }. A second one without a stop in between also has
      // alreadyRunning: true.
      return { ok: true, ...(alreadyRunning && { alreadyRunning }) };
    },
    stop() {
      isRunning = false;
      state = idle;
      return { ok: true };
    },
    getCaptureState: () => state,
    ensureModel: () => ({ ok: true }),
  };

  const host = {
    said,
    handlers,
    tell,
    // Gives the number of listeners, which is 0 again once they have unsubscribed.
    isHeard: (event: string) => listeners.get(event)?.size ?? 0,
    saidOf: (name: string) => said.filter(([each]) => each === name).map(([, ...values]) => values),
    /** Starts a recording. Like the real host, sends the state before the start event. */
    begin(startedAt = Date.now()): void {
      state = { ...idle, recording: true, startedAt };
      tell('onCaptureState', state);
      tell('onCaptureStart');
    },
    hear(text: string, source: 'mic' | 'system' = 'system', isFinal = true): void {
      tell('onTranscript', { source, text, isFinal, atMs: 5000 });
    },
    end(): void {
      state = idle;
      tell('onCaptureState', state);
      tell('onCaptureStop');
    },
    handOver(transcript: string, more: object = {}): void {
      // An empty transcript gives no segments. `more` is spread last, so it can override the
      // fields before it.
      const segments = transcript ? [{ start_ms: 0, end_ms: 900, speaker: 'them', text: transcript }] : [];
      tell('onSubmitMeeting', { transcript, notes: '', segments, durationSec: 60.4, ...more });
    },
  };

  const operation =
    (name: string) =>
    (...values: unknown[]) => {
      if (name.startsWith('on')) return on(name, values[0] as Listener);
      said.push([name, ...values]);
      // Unless a test adds its own `startCapture` handler, this call starts a recording at once
      // and returns undefined.
      if (name === 'startCapture' && !handlers.startCapture) host.begin();
      return handlers[name] ? Promise.resolve(handlers[name]()) : undefined;
    };
  const zozuri = new Proxy({}, { get: (_target, name) => operation(String(name)) });
  const ipc = {
    send: (channel: string, ...values: unknown[]) => void said.push([channel, ...values]),
    on,
    invoke: vi.fn(async () => null),
    removeListener() {},
  };
  KV.api = { zozuri, ipc } as unknown as BridgeApi;
  return host;
}
