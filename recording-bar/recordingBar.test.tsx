// @vitest-environment jsdom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { MicrophoneLevel } from '../common/captureRecords';
import { pageForTest } from '../renderer/foundation/testing/pageForTest';
import { RecordingBar } from './RecordingBar';
import { formatSeconds } from './useElapsedTime';

/**
 * Draws the bar with a fake bridge. Commands from the bar are collected in `sent`, and the
 * handlers that the bar registers are kept, so that a test can speak as the host.
 */
async function draw() {
  let tellState: (isRunning: boolean) => void = () => {};
  let tellLevel: (level: MicrophoneLevel) => void = () => {};
  const sent: string[] = [];
  const bridge = {
    sendPause: () => sent.push('pause'),
    sendResume: () => sent.push('resume'),
    sendStop: () => sent.push('stop'),
    sendCancelConfirmed: () => sent.push('discard'),
    onClose: () => () => {},
    onStateChange(handler: typeof tellState) {
      tellState = handler;
      return () => {};
    },
    onMicLevel(handler: typeof tellLevel) {
      tellLevel = handler;
      return () => {};
    },
  };
  await pageForTest()(<RecordingBar bridge={bridge} />);
  return {
    sent,
    // `click()` doesn't move the focus as a real click would. A test that depends on the focus
    // must set it itself.
    press: (name: string) =>
      act(async () => (document.querySelector(`button[aria-label="${name}"]`) as HTMLButtonElement).click()),
    key: (code: string, key = code) =>
      act(async () =>
        (document.activeElement ?? document.body).dispatchEvent(
          new KeyboardEvent('keydown', { code, key, bubbles: true }),
        ),
      ),
    hostSays: (isRunning: boolean) => act(async () => tellState(isRunning)),
    hear: (level: MicrophoneLevel) => act(async () => tellLevel(level)),
  };
}

const text = () => document.body.textContent;

test('the bar stops its clock when the recording is paused elsewhere, for example by a shortcut', async () => {
  vi.useFakeTimers();
  const bar = await draw();
  await act(async () => vi.advanceTimersByTime(3000));
  await bar.hostSays(false);
  await act(async () => vi.advanceTimersByTime(5000));
  expect(text()).toContain('PAUSED00:03');
  // A pause reported by the host must not be sent back to it as a command.
  expect(bar.sent).toEqual([]);
  await bar.press('Resume recording');
  // Nothing has the focus after `press`, so the space key reaches the bar and pauses the recording
  // that was just resumed.
  await bar.key('Space');
  expect(bar.sent).toEqual(['resume', 'pause']);
  vi.useRealTimers();
});

test('the bar asks before it discards a recording', async () => {
  const bar = await draw();
  const cancel = document.querySelector<HTMLButtonElement>('button[aria-label="Cancel recording"]');
  cancel?.focus();
  await bar.press('Cancel recording');
  // With the question open, the space key must not pause the recording, which the empty `sent`
  // below confirms.
  await bar.key('Space');
  await bar.key('Escape');
  expect(text()).not.toContain('Discard this recording?');
  // Escape must return the focus to the button that opened the question.
  expect(document.activeElement).toBe(cancel);
  expect(bar.sent).toEqual([]);
  await bar.press('Cancel recording');
  await bar.press('Discard recording');
  expect(bar.sent).toEqual(['discard']);
});

test('the bar shows the microphone level, which is flat during a pause', async () => {
  const bar = await draw();
  const heights = () => [...document.querySelectorAll('i')].map((each) => Number.parseFloat(each.style.height));
  expect(heights()).toEqual([]);
  await bar.hear({ level: 1, hasMic: true });
  expect(Math.max(...heights())).toBe(14);
  await bar.hostSays(false);
  // The bars don't vanish during a pause: 4 is the height that remains at a peak of 0.
  expect(Math.max(...heights())).toBe(4);
});

test.each([
  [6000, '100:00'],
  [59.9, '00:59'],
  [-1, '00:00'],
  [Number.NaN, '00:00'],
])('formats %s seconds as %s', (seconds, written) => {
  expect(formatSeconds(seconds)).toBe(written);
});
