/*
 * Tests form uploads through `sendHttp` with a replacement for `XMLHttpRequest`, in which the
 * tests decide when progress or a response arrives. Fake timers let minutes of uploading pass at
 * once. A test must call `send` before it uses `HandRequest.last`, which is the most recently
 * created request.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { sendHttp } from './sendHttp';

class HandRequest {
  static last: HandRequest;
  status = 0;
  response = new ArrayBuffer(0);
  upload: { onprogress?: () => void } = {};
  onload?: () => void;
  onabort?: () => void;
  open = vi.fn();
  setRequestHeader = vi.fn();
  send = vi.fn();
  constructor() {
    HandRequest.last = this;
  }
  getAllResponseHeaders = () => 'content-type: application/json\r\nretry-after: 5\r\n';
  /**
   * Both a timeout and a cancellation by the caller end here. `sendWatched` tells them apart by
   * the reason of the caller's signal.
   */
  abort = () => this.onabort?.();
  finish(status: number, body: object) {
    this.status = status;
    // `sendWatched` asks for an `ArrayBuffer` and treats a response without `byteLength` as empty.
    this.response = new TextEncoder().encode(JSON.stringify(body)).buffer;
    this.onload?.();
  }
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('XMLHttpRequest', HandRequest);
});
afterEach(() => {
  vi.useRealTimers();
});

const send = (cancel?: AbortController) =>
  sendHttp({ method: 'POST', address: 'https://a/b', headers: {}, body: new FormData(), timeoutMs: 55_000, cancel });

/**
 * Reports progress every 30 seconds, which is within the limit of 55 seconds, so each step
 * restarts the time limit. Ten minutes take 20 steps.
 */
async function uploadFor(minutes: number): Promise<void> {
  for (let step = 0; step < minutes * 2; step += 1) {
    await vi.advanceTimersByTimeAsync(30_000);
    HandRequest.last.upload.onprogress?.();
  }
}

it('does not time out while a file is still uploading, and returns the server’s response afterwards', async () => {
  const sending = send();
  await uploadFor(10);
  HandRequest.last.finish(201, { id: 3 });
  await expect(sending).resolves.toMatchObject({ status: 201, data: { id: 3 } });
  // The expectation is attached before the response arrives, so that the rejection is never
  // unhandled.
  const refused = expect(send()).rejects.toMatchObject({ response: { status: 429, data: { error: 'x' } } });
  HandRequest.last.finish(429, { error: 'x' });
  await refused;
});

it('cancels the request when nothing is transferred for a while, or when the caller cancels it', async () => {
  const stuck = expect(send()).rejects.toThrow('timeout of 55000ms exceeded');
  await uploadFor(1);
  // Counted from the last progress, 56 seconds of silence exceed the limit of 55.
  await vi.advanceTimersByTimeAsync(56_000);
  await stuck;
  const cancel = new AbortController();
  const cancelled = expect(send(cancel)).rejects.toMatchObject({ name: 'AbortError' });
  cancel.abort();
  await cancelled;
});
