// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { appendFileSync, writeFileSync } from 'node:fs';
import v8 from 'node:v8';
import vm from 'node:vm';
import { expect, it, vi } from 'vitest';
import { playSending } from './testSending';
/**
 * Records the listeners added to the window or document from here on. Removed ones stay listed, so
 * the length counts registrations.
 */
const added: [EventTarget, string, never, never][] = [];
for (const target of [window, document]) {
  const add = target.addEventListener.bind(target);
  target.addEventListener = ((type: string, listener: never, options: never) => { added.push([target, type, listener, options]); add(type, listener, options); }) as never;
}
// Code that calls `addEventListener` without an object must reach the recording version too.
globalThis.addEventListener = window.addEventListener;
it('mem', { timeout: 1e7 }, async () => {
  v8.setFlagsFromString('--expose_gc');
  // The flag is set at run time, so `gc` is taken from a context created afterwards.
  const gc = vm.runInNewContext('gc');
  writeFileSync('/tmp/runs/mem.txt', '');
  vi.useFakeTimers({ now: Date.parse('2024-06-01T12:00:00Z') });
  for (let seed = 0; seed < 21; seed += 1) {
    await playSending(seed);
    if (process.env.DROP) for (const [t, type, l, o] of added.splice(0)) t.removeEventListener(type, l, o);
    // Samples after seeds 0, 5, 10, 15 and 20. Garbage is collected first, so that the figure, in
    // megabytes, shows what is still held.
    if (seed % 5 === 0) { gc(); gc(); appendFileSync('/tmp/runs/mem.txt', `${added.length} ${seed} ${(process.memoryUsage().heapUsed / 1e6).toFixed(0)}\n`); }
    if (process.env.SNAP && (seed === 5 || seed === 10)) v8.writeHeapSnapshot(`/tmp/runs/s${seed}.heapsnapshot`);
  }
  vi.useRealTimers();
  expect(1).toBe(1);
});
