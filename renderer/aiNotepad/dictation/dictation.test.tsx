// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { dictationChannels as channels } from '../../../common/dictationChannels';
import { authSliceActions } from '../../auth/authSlice';
import { platform } from '../../foundation/platform/platform';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as toasts from '../../foundation/utils/showToast';
import { dictationOpened } from '../aiNotepadSlice';
import * as voiceNotes from '../capture/voiceNotes';
import { finishDictation } from './composerDictation';
import { DictationMicButton } from './DictationMicButton';
import { DictationModal } from './DictationModal';
import * as capture from './startDictationCapture';
import { useComposerDictation } from './useComposerDictation';

// The hook takes `available` from this constant. Without the mock, the button might not be drawn.
vi.mock('../../foundation/identity/buildKind', () => ({ isDesktopBuild: true }));

/**
 * Texts that the host sends after the user has stopped dictation: the first in response to `flush`, the others to
 * `end`.
 */
let lastWords: string[];
/**
 * Channels passed to `invoke`, in order. Sound goes through `send` and isn't listed here.
 */
let asked: string[];
/**
 * Holds one handler per channel: a later subscription replaces the earlier one, so only the latest
 * subscriber hears `tell`.
 */
const listeners = new Map<string, (payload: unknown) => void>();
const tell = (channel: string, payload: unknown) => act(async () => listeners.get(channel)?.(payload));
const say = (text: string) => tell(channels.transcript, { text });

beforeEach(async () => {
  // Must come before the mocks are restored, because a dictation left over from the preceding test
  // still needs their answers to end. If it stayed, `beginDictation` would return null in the next
  // test.
  await finishDictation();
  vi.restoreAllMocks();
  localStorage.clear();
  listeners.clear();
  lastWords = [];
  asked = [];
  // The store is shared by all tests, so a voice note from an earlier one would otherwise still be
  // there.
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  vi.spyOn(platform.zozuri, 'ensureModel').mockResolvedValue({ ok: true });
  vi.spyOn(platform.ipc, 'on').mockImplementation((channel, handler) => {
    listeners.set(channel, handler as (payload: unknown) => void);
    return () => void listeners.delete(channel);
  });
  // Plays the host. It reports 'ready' as a separate event after `start`, because `finish` waits
  // up to 20 seconds for that event before it asks for the last words.
  vi.spyOn(platform.ipc, 'invoke').mockImplementation(async (channel) => {
    asked.push(channel);
    if (channel === channels.start) queueMicrotask(() => listeners.get(channels.state)?.({ phase: 'ready' }));
    // `splice` takes the first text out, so `end` sends only the rest: of 'Good' and 'bye.',
    // `flush` sends 'Good' and `end` sends 'bye.'. The texts go out before the response, while
    // dictation is still subscribed.
    const words = channel === channels.flush ? lastWords.splice(0, 1) : channel === channels.end ? lastWords : [];
    for (const text of words) listeners.get(channels.transcript)?.({ text });
    return { ok: true };
  });
  // Every capture claims 4 seconds, so a note recorded in two parts must add up to 8.
  vi.spyOn(capture, 'startDictationCapture').mockImplementation(async () => ({
    pause: () => {},
    resume: () => {},
    stop: async () => {},
    getRecordedSeconds: () => 4,
    isPaused: () => false,
  }));
});

/**
 * Not emptied by `beforeEach`. A test that checks it must empty it first.
 */
const heard: string[] = [];

/**
 * The name is part of `stopKey`, so drawing the box with another name counts as switching to
 * another text. It also prefixes the words, which shows the text that received them.
 */
function Box({ name, sent = 0 }: { name: string; sent?: number }) {
  const onText = (text: string) => void heard.push(`${name}: ${text}`);
  return <DictationMicButton dictation={useComposerDictation({ onText, stopKey: `${name}:${sent}` })} testId={name} />;
}

const button = (name = 'box') => document.querySelector(`[data-testid="${name}"]`) as HTMLButtonElement;
/**
 * React goes by the type of the event, so a `MouseEvent` can stand for a pointer event. It has to
 * bubble to reach React's listener, and the hook ignores any button but 0.
 */
const point = (type: string, name?: string) =>
  act(async () => button(name).dispatchEvent(new MouseEvent(type, { bubbles: true, button: 0 })));
const phase = (name?: string) => button(name).dataset.phase;

/**
 * Both events come well within the 300 milliseconds of a hold, so the first click switches to
 * 'toggle'. Each has its own `act`, because the release reads the mode from the render that
 * follows the press.
 */
async function click(name?: string): Promise<void> {
  await point('pointerdown', name);
  await point('pointerup', name);
}

test('dictation runs from one click to the next, and still receives words that arrive after the second click', async () => {
  heard.length = 0;
  await pageForTest()(<Box name="box" />);
  await click();
  await vi.waitFor(() => expect([phase(), button().dataset.mode]).toEqual(['listening', 'toggle']));
  // The spaces show that text is trimmed before it reaches the field.
  await say(' Hello. ');
  lastWords = ['Good', 'bye.'];
  await click();
  await vi.waitFor(() => expect(phase()).toBe('idle'));
  expect(heard).toEqual(['box: Hello.', 'box: Good', 'box: bye.']);
  // `flush` has to come before `end`, since the host is asked for its last line while the session
  // is still open.
  expect(asked).toEqual([channels.start, channels.flush, channels.end]);
});

test.each(['hide', 'screenlock'])(
  'dictation stops when the window reports "%s", and keeps the last words',
  async (event) => {
    heard.length = 0;
    await pageForTest()(<Box name="box" />);
    await click();
    await vi.waitFor(() => expect(phase()).toBe('listening'));
    lastWords = ['Bye.'];
    // The hook subscribes to these window events through the same `platform.ipc.on`, so `tell` can
    // send them too.
    await tell(event, true);
    await vi.waitFor(() => expect(phase()).toBe('idle'));
    expect(heard).toEqual(['box: Bye.']);
  },
);

test('dictation runs while the user holds the button, and stops when the user releases it', async () => {
  // Fixes only `Date.now`; timers run on. The press lasts 1000 milliseconds, more than the 300 of
  // a click, so the release stops dictation instead of switching to 'toggle'.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(1000);
  await pageForTest()(<Box name="box" />);
  await point('pointerdown');
  clock.mockReturnValue(2000);
  await point('pointerup');
  await vi.waitFor(() => expect(asked).toContain(channels.end));
});

test('adds the last dictated words to the text in which dictation began, even if the user has opened another text meanwhile', async () => {
  heard.length = 0;
  const draw = pageForTest();
  await draw(<Box name="one" />);
  await click('one');
  await vi.waitFor(() => expect(phase('one')).toBe('listening'));
  lastWords = ['For the first.'];
  // The stop key changes from 'one:0' to 'two:0'. The run keeps the `onText` of the first text,
  // because a new one is taken over only while the keys are equal.
  await draw(<Box name="two" />);
  await vi.waitFor(() => expect(phase('two')).toBe('idle'));
  expect(heard).toEqual(['one: For the first.']);
});

test('opening another text ends a dictation that is still waiting for the speech model, and the other text can be dictated', async () => {
  let haveModel = () => {};
  // Keeps the dictation in 'preparing' until the test calls `haveModel`.
  const model = new Promise<{ ok: boolean }>((resolve) => {
    haveModel = () => resolve({ ok: true });
  });
  vi.mocked(platform.zozuri.ensureModel).mockReturnValue(model);
  const draw = pageForTest();
  await draw(<Box name="one" />);
  await click('one');
  await draw(<Box name="two" />);
  // In 'preparing', `leave` cancels at once and doesn't wait for the model.
  expect(phase('two')).toBe('idle');
  await click('two');
  // Both dictations wait for this one promise. The first finds that it is over and returns before
  // it asks the host or opens the microphone, so only the second opens a capture.
  await act(async () => haveModel());
  await vi.waitFor(() => expect(phase('two')).toBe('listening'));
  expect(capture.startDictationCapture).toHaveBeenCalledOnce();
});

test('dictates into only one text field at a time', async () => {
  await pageForTest()(
    <>
      <Box name="one" />
      <Box name="two" />
    </>,
  );
  await click('one');
  await vi.waitFor(() => expect(phase('one')).toBe('listening'));
  await click('two');
  // `beginDictation` returned null for the second field, so its phase never changed and the host
  // got no second `start`.
  expect([phase('two'), asked]).toEqual(['idle', [channels.start]]);
});

test('shows why dictation failed', async () => {
  const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  vi.mocked(capture.startDictationCapture).mockRejectedValue(new Error('NotAllowedError'));
  await pageForTest()(<Box name="box" />);
  await click();
  await vi.waitFor(() => expect(toast).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('Microphone'), 'error'));
  // The host had already started when the microphone was refused, so it must still be told to end.
  expect([phase(), asked.at(-1)]).toEqual(['idle', channels.end]);
});

test('when the microphone is disconnected, dictation ends, keeps the last words and tells the user', async () => {
  heard.length = 0;
  const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  await pageForTest()(<Box name="box" />);
  await click();
  await vi.waitFor(() => expect(phase()).toBe('listening'));
  lastWords = ['The end.'];
  // This callback is what the microphone's 'ended' event would call.
  const [onMicrophoneGone] = vi.mocked(capture.startDictationCapture).mock.lastCall ?? [];
  await act(async () => onMicrophoneGone?.());
  // The message comes only after `finish` has resolved, so once it is shown, the last words have
  // arrived.
  await vi.waitFor(() =>
    expect(toast).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('disconnected'), 'error'),
  );
  expect([phase(), heard]).toEqual(['idle', ['box: The end.']]);
});

/**
 * The text must match exactly. If no button has it, nothing is clicked, and only a later
 * expectation fails.
 */
const press = (name: string) =>
  act(async () => [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name)?.click());
const text = () => document.querySelector('textarea') as HTMLTextAreaElement;

test('saves a voice note that was recorded in two parts, including the words that arrive after the stop', async () => {
  // The save fails on purpose, so that the dialog stays open and can be tried again.
  const submit = vi
    .spyOn(voiceNotes, 'submitVoiceNote')
    .mockReturnValue(async () => ({ ok: false, reason: 'network' }));
  store.dispatch(dictationOpened({ autoStart: true }));
  await pageForTest()(<DictationModal />);
  await vi.waitFor(() => expect(document.body.textContent).toContain('Listening'));
  await say('First part.');
  await press('Stop');
  await press('Record');
  await vi.waitFor(() => expect(document.body.textContent).toContain('Listening'));
  await say('Second part.');
  lastWords = ['The end.'];
  await press('Stop');
  await press('Save note');
  await vi.waitFor(() => expect(submit).toHaveBeenCalled());
  // Two captures of 4 seconds each. The key may be any string here; the comparison of the two
  // calls below checks that it stays the same.
  const saved = { durationSec: 8, idempotencyKey: expect.any(String) };
  expect(submit).toHaveBeenCalledWith('First part. Second part. The end.', saved);
  await vi.waitFor(() => expect(document.body.textContent).toContain("Couldn't save your note"));
  expect(text().value).toBe('First part. Second part. The end.');
  // The server may have saved the note although its response was lost. The retry must be identical, so that the server
  // recognises it.
  await press('Save note');
  await vi.waitFor(() => expect(submit).toHaveBeenCalledTimes(2));
  expect(submit.mock.calls[1]).toEqual(submit.mock.calls[0]);
});

test('the user can save the dictated text even after transcription has failed', async () => {
  store.dispatch(dictationOpened({ autoStart: true }));
  await pageForTest()(<DictationModal />);
  await vi.waitFor(() => expect(document.body.textContent).toContain('Listening'));
  await say('Kept.');
  // The error arrives after some text, which is the case in which the dialog still offers to save.
  await tell(channels.state, { phase: 'error', reason: 'engine-failed' });
  expect([text().value, document.body.textContent]).toEqual(['Kept.', expect.stringContaining('Save note')]);
});

test('restores a voice note after a restart, until the user discards it', async () => {
  store.dispatch(dictationOpened({ autoStart: true }));
  const draw = pageForTest();
  await draw(<DictationModal />);
  await vi.waitFor(() => expect(document.body.textContent).toContain('Listening'));
  await say('The tent is red.');
  await draw(null);
  await draw(<DictationModal />);
  // One `start` in total: the restored note shows its text but doesn't begin recording by itself
  // again.
  expect([text().value, asked.filter((channel) => channel === channels.start).length]).toEqual(['The tent is red.', 1]);
  // The close button asks before discarding the text, because it may have been clicked by mistake.
  await act(async () => document.querySelector<HTMLElement>('[aria-label="Close"]')?.click());
  await press('Keep editing');
  expect(text().value).toBe('The tent is red.');
  // Unlike the close button, this one clears the note without a question.
  await press('Discard');
  await draw(null);
  await draw(<DictationModal />);
  expect(text().value).toBe('');
});

test('a voice note begins with the keyboard focus in its title, and returns the focus when it closes', async () => {
  store.dispatch(dictationOpened({ autoStart: true }));
  const draw = pageForTest();
  const page = (isOpen: boolean) => (
    <>
      <button type="button" id="opener" />
      {isOpen && <DictationModal />}
    </>
  );
  await draw(page(false));
  // The opener needs the focus before the dialog opens, or there would be nothing to return it to.
  document.getElementById('opener')?.focus();
  await draw(page(true));
  expect(document.activeElement?.getAttribute('aria-label')).toBe('Title (optional)');
  await draw(page(false));
  expect(document.activeElement?.id).toBe('opener');
});
