// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { pauseOtherSound } from '../../media/pauseOtherSound';
import { receiveEngagement } from '../bootstrap/recorderInbox';
import { featureEnabledSet } from '../recorderSlice';
import { RecorderApiError } from '../service/RecorderApiError';
import type { Recording } from '../service/recorderRecords';
import { recorderService as service } from '../service/recorderService';
import { RecorderChatCard } from './RecorderChatCard';

/**
 * The tests share the app's one store, so its state outlives each test until `beforeEach` resets
 * it.
 */
const { dispatch } = store;
const recording = { id: 5, kind: 'video', title: 'Demo', status: 'processing', visibility: 'company' } as Recording;
/**
 * 65 seconds appear on the card as 1:05, and the viewer count as "Seen by 2".
 */
const ready = { ...recording, status: 'ready', url: 'https://s/5', duration_seconds: 65, unique_viewers_count: 2 };
/**
 * Advancing the timers asynchronously also lets pending promises settle, so `pass(0)` is enough
 * for a mocked response to reach the page.
 */
const pass = (ms: number) => act(async () => vi.advanceTimersByTimeAsync(ms));
const draw = (title: string | null = null) =>
  pageForTest()(
    <RecorderChatCard recordingId={5} url="https://a/5" title={title} fallback={<b>The text</b>} onOpen={() => {}} />,
  );
const page = () => document.body.textContent;

beforeEach(() => {
  vi.restoreAllMocks();
  vi.useFakeTimers({ shouldAdvanceTime: true });
  document.body.replaceChildren();
  // The session must end before the sign-in below. This clears the loader's set of requests in
  // flight, where a leftover ID 5 would make it skip the request.
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  // Without a session token, the loader returns before it calls the service.
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(featureEnabledSet(true));
});

it('reloads the recording until it can be played, even after a lost connection', async () => {
  const read = vi
    .spyOn(service, 'getRecording')
    .mockRejectedValueOnce(new RecorderApiError('unknown_error', 'offline'));
  // The reads give a lost connection, then an unfinished recording, and from the third read on the
  // ready one.
  read.mockResolvedValueOnce(recording).mockResolvedValue(ready);
  await draw('Demo');
  await pass(0);
  expect(page()).toContain('Demo');
  await pass(15_000);
  expect(page()).toContain('Processing');
  await pass(15_000);
  expect(page()).toContain('1:05 · Seen by 2');
  expect(document.querySelector('[aria-label="Play"]')).not.toBeNull();
  // The event alone raises the count from 2 to 3, since the recording isn't read again.
  await act(async () => dispatch(receiveEngagement({ recording_id: 5, plays: 4, unique_viewers: 3 })));
  expect(page()).toContain('1:05 · Seen by 3');
  // A ready video counts as up to date for good, so a further minute adds no fourth read.
  await pass(60_000);
  expect(read).toHaveBeenCalledTimes(3);
});

it('plays the chosen chapter even if the URL of the video has expired', async () => {
  const chapters = [{ start_seconds: 20, title: 'Tents' }];
  // Only the first read returns the old URL, so the new one can only come from a second read.
  const read = vi.spyOn(service, 'getRecording').mockResolvedValueOnce({ ...ready, chapters } as Recording);
  read.mockResolvedValue({ ...ready, chapters, url: 'https://s/new' } as Recording);
  await draw();
  await pass(0);
  const click = (label: string) =>
    act(async () =>
      [...document.querySelectorAll('button')].find((each) => each.textContent?.endsWith(label))?.click(),
    );
  await click('Chapters');
  // Spying starts after the chapter list is open, so only focus calls from the click on the
  // chapter are recorded.
  const focus = vi.spyOn(HTMLElement.prototype, 'focus');
  await click('Tents');
  const video = document.querySelector('video') as HTMLVideoElement;
  // The space bar then pauses the video, and doesn't press the chapter again.
  expect(focus.mock.contexts).toEqual([video]);
  // Otherwise, two voices would speak at the same time.
  const voiceNote = Object.assign(new Audio(), { pause: vi.fn() });
  // `paused` has only a getter on media elements, so `Object.assign` would throw. An own property
  // makes the voice note look as if it were playing.
  Object.defineProperty(voiceNote, 'paused', { value: false });
  pauseOtherSound(voiceNote);
  await act(async () => video.dispatchEvent(new Event('play')));
  expect(voiceNote.pause).toHaveBeenCalledOnce();
  // The error event stands for the expired URL and leads to the second read.
  await act(async () => video.dispatchEvent(new Event('error')));
  await pass(0);
  expect(video.src).toBe('https://s/new');
  // jsdom loads no media, so the test sends this event itself. The new source then continues at
  // the chapter's start, 20 seconds.
  await act(async () => video.dispatchEvent(new Event('loadedmetadata')));
  expect(video.currentTime).toBe(20);
  // The user has gone back to the beginning, so the chapter isn't played again.
  video.currentTime = 0;
  for (const event of ['error', 'loadedmetadata']) await act(async () => video.dispatchEvent(new Event(event)));
  expect(video.currentTime).toBe(0);
});

it('reloads a screenshot after some minutes, because it may have been edited', async () => {
  const screenshot = { ...ready, kind: 'screenshot', url: 'https://s/open' } as Recording;
  const read = vi.spyOn(service, 'getRecording').mockResolvedValueOnce(screenshot);
  read.mockResolvedValue({ ...screenshot, url: 'https://s/covered' });
  // The waits add up, so the card is drawn after 0, 1 and 11 minutes. The second drawing is within
  // the 5 minutes for which a screenshot counts as up to date, and the third isn't, which makes
  // two reads.
  for (const minutes of [0, 1, 10]) {
    await pass(minutes * 60_000);
    document.body.replaceChildren();
    await draw();
    await pass(0);
  }
  expect(read).toHaveBeenCalledTimes(2);
  expect(document.querySelector<HTMLImageElement>('img')?.src).toBe('https://s/covered');
});

// The 403 reaches the loader as an error, but the deleted recording arrives as a normal response
// whose status is still "ready". Both must end as unavailable.
it.each<[string, () => Promise<Recording>]>([
  ['is not shared with the user', () => Promise.reject(new RecorderApiError('forbidden', 'No.', { status: 403 }))],
  ['was deleted', async () => ({ ...ready, deleted: true })],
])('shows only the text of the message when the recording %s', async (_name, respond) => {
  vi.spyOn(service, 'getRecording').mockImplementation(respond);
  await draw('Demo');
  // An unfinished card would have read again by now, so a single call proves that the card has
  // given up.
  await pass(30_000);
  expect([document.querySelector('b')?.textContent, document.querySelector('section')]).toEqual(['The text', null]);
  expect(service.getRecording).toHaveBeenCalledTimes(1);
});
