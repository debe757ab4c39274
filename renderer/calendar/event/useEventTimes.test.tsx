// @vitest-environment jsdom
import { act, useState } from 'react';
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { EventDraft } from './eventDraft';
import { useEventTimes } from './useEventTimes';

type Step = ['start' | 'end', string] | ['half typed'];
/**
 * Contains only the values that these cases set or check. The cast hides that the others are
 * missing.
 */
const opened = { start: '2026-12-25T15:00', end: '2026-12-25T16:00', allDay: false } as EventDraft;

let draft: EventDraft;
let isHalfTyped: boolean;
let times: ReturnType<typeof useEventTimes>;

/**
 * Exposes the draft and the hook's result of the latest render, so that each step works with the
 * current values.
 */
function Editor() {
  const [state, setState] = useState(opened);
  draft = state;
  times = useEventTimes(state, setState, () => isHalfTyped);
  return null;
}

// Each case has a name, the expected end and the steps, and begins with an event from 15:00 to
// 16:00. In the second case, the end is first set to 18:00. When the start then moves to 17:00,
// the end stays at 18:00 instead of keeping the length of three hours.
it.each<[string, string, Step[]]>([
  ['moves with the start', '2027-05-01T16:00', [['start', '2027-05-01T15:00']]],
  [
    'stays as the user has typed it if it is still after the start',
    '2026-12-25T18:00',
    [
      ['end', '2026-12-25T18:00'],
      ['start', '2026-12-25T17:00'],
    ],
  ],
  [
    'moves with the start to an earlier day, and keeps the time that the user has typed',
    '2026-12-24T18:00',
    [
      ['end', '2026-12-25T18:00'],
      ['start', '2026-12-24T15:00'],
      ['start', '2026-12-24T14:30'],
    ],
  ],
  [
    'stays on a later day that the user has typed',
    '2026-12-27T12:00',
    [
      ['end', '2026-12-27T12:00'],
      ['start', '2026-12-24T15:00'],
    ],
  ],
  [
    'moves with the start if the new start is later than the end',
    '2026-12-28T18:00',
    [
      ['end', '2026-12-25T18:00'],
      ['start', '2026-12-28T15:00'],
    ],
  ],
  [
    'is an hour after the start, even if the date was incomplete for a moment',
    '2027-05-01T16:00',
    [['start', '2026-04-03T15:00'], ['half typed'], ['end', '2027-04-30T16:00'], ['start', '2027-05-01T15:00']],
  ],
])('when the user changes the start of an event, the end %s', async (_what, end, steps) => {
  // Shared by all cases, and never set back within a case.
  isHalfTyped = false;
  await pageForTest()(<Editor />);
  for (const [what, time = ''] of steps) {
    // One `act` for each step, so that React renders and `times` is replaced before the next step.
    await act(async () => {
      if (what === 'half typed') isHalfTyped = true;
      else times[what === 'start' ? 'setStart' : 'setEnd'](time);
    });
  }
  expect(draft.end).toBe(end);
});
