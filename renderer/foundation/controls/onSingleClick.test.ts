/*
 * Checks which clicks run the action, using bare events that contain only `detail`, the browser's
 * click count. The counts 1 and 2 are one double click and run it once, while 0 and 0 are key
 * presses and run it twice.
 */
import type { MouseEvent } from 'react';
import { expect, it, vi } from 'vitest';
import { onSingleClick } from './onSingleClick';

it.each([
  ['a double click once', [1, 2], 1],
  ['each press of a key', [0, 0], 2],
  ['each of two separate clicks', [1, 1], 2],
])('runs the action of a button for %s', (_what, presses, times) => {
  const work = vi.fn();
  for (const detail of presses) onSingleClick(work)({ detail } as MouseEvent);
  expect(work).toHaveBeenCalledTimes(times);
});
