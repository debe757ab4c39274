// @vitest-environment jsdom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { RecordingPlayer } from './RecordingPlayer';
import { useSound } from './useSound';

/**
 * Smallest host for the hook. It writes the failure into the page as text, where a test can read
 * it beside the `src` of the element.
 */
function Sound({ url }: { url: string }) {
  const { elementProps, hasFailed } = useSound({ url });
  return (
    <figure>
      <audio {...elementProps} />
      {hasFailed && 'failed'}
    </figure>
  );
}

test('when the URL of a recording has expired, loads the recording from the new URL', async () => {
  const show = pageForTest();
  await show(<Sound url="old" />);
  const audio = document.querySelector('audio') as HTMLAudioElement;
  // The test environment doesn't play media, so the events that a browser would fire are
  // dispatched by hand.
  const happens = (event: string) => act(async () => void audio.dispatchEvent(new Event(event)));
  // Playing pins the URL in the hook. The error has to release it again, or the new URL below
  // would never reach the element.
  await happens('play');
  await happens('error');
  expect([audio.getAttribute('src'), audio.parentElement?.textContent]).toEqual(['old', 'failed']);
  // The failure belongs to the URL "old", so it no longer applies once the source is "fresh".
  await show(<Sound url="fresh" />);
  expect([audio.getAttribute('src'), audio.parentElement?.textContent]).toEqual(['fresh', '']);
});

test('when the user retries after an error, the recording can be played again and is still muted', async () => {
  const noop = vi.fn();
  const handlers = { onRetry: noop, onTimeUpdate: noop, onSeekTo: noop, onSeekTargetConsumed: noop };
  await pageForTest()(<RecordingPlayer audioUrl="a" isPurged={false} seekTarget={null} {...handlers} />);
  // Looks up the element on each call, because the error notice removes it from the page and a
  // retry creates another one.
  const audio = () => document.querySelector('audio') as HTMLAudioElement;
  const happens = (event: string) => act(async () => void audio().dispatchEvent(new Event(event)));
  const click = (name: string) =>
    act(async () => {
      const buttons = [...document.querySelectorAll('button')];
      // The retry button is found by its text, the icon buttons by their label.
      buttons.find((button) => [button.textContent, button.ariaLabel].includes(name))?.click();
    });
  await click('Mute recording');
  await happens('play');
  await happens('error');
  await click('Retry');
  // The mute state survives because the hook keeps it, not the element. The play label shows that
  // the error has also ended the playing state.
  expect([audio().muted, document.querySelector('[aria-label="Play recording"]') !== null]).toEqual([true, true]);
});

test('moves by 5 seconds for each arrow key, also in a long recording', async () => {
  const onSeekTo = vi.fn();
  const handlers = { onRetry: vi.fn(), onTimeUpdate: vi.fn(), onSeekTo, onSeekTargetConsumed: vi.fn() };
  const player = { audioUrl: 'a', isPurged: false, seekTarget: null, fallbackDurationSec: 3600 };
  await pageForTest()(<RecordingPlayer {...player} {...handlers} />);
  const slider = document.querySelector('input[type=range]');
  // The position goes from 0 to 5, 10, back to 5, then to the end at 3600, where the last key has
  // no further effect. Each key starts from the previous result because the player updates its
  // shown position at once.
  for (const key of ['ArrowRight', 'ArrowRight', 'ArrowLeft', 'End', 'ArrowRight'])
    await act(async () => void slider?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));
  expect(onSeekTo.mock.calls.flat()).toEqual([5, 10, 5, 3600, 3600]);
});
