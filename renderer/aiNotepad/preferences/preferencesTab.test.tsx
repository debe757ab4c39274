// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { KV } from '../../foundation/KV';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { settle } from '../../foundation/testing/settle';
import { configLoaded, consentGrantedSet, featureEnabledSet, preferencesLoaded } from '../aiNotepadSlice';
import { isZozuriArmed, startZozuriAsync } from '../meetingAssistant/session/startZozuriAsync';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { fakeMeetingHost } from '../testing/fakeMeetingHost';
import { NotepadPreferencesTab } from './NotepadPreferencesTab';
import { baseLanguageCode, languageDisplayName } from './transcriptionLanguages';

const { dispatch, getState } = store;
const page = () => document.body.textContent;
/**
 * Finds a field by the exact text of its label, through the ID that the label refers to. Without
 * such a label the result is null in spite of the cast, and the test fails where it first uses the
 * field.
 */
const field = (label: string) => {
  const id = [...document.querySelectorAll('label')].find(({ textContent }) => textContent === label)?.htmlFor;
  return document.getElementById(id ?? '') as HTMLInputElement;
};
const press = (name: string) =>
  act(async () => [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name)?.click());

let sent: ReturnType<typeof vi.spyOn>;
beforeEach(() => {
  vi.restoreAllMocks();
  // Clears the queue of changes and the remembered server preferences, which would otherwise reach
  // the next test.
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(configLoaded({ capture_enabled: true } as never));
  vi.spyOn(service, 'listNoteTemplates').mockResolvedValue(undefined as never);
  // A change is in the store before its request starts. Answering with the store's preferences
  // thus confirms the change, unless a test replaces this mock with a failure.
  sent = vi.spyOn(service, 'updatePreferences').mockImplementation(async () => getState().aiNotepad.preferences ?? {});
});

test('until the notepad’s settings are loaded, shows nothing, or a message if `explainWhenUnavailable` is set', async () => {
  const draw = pageForTest();
  await draw(<NotepadPreferencesTab />);
  // Looks for headings and paragraphs only, since the page may still contain empty containers.
  expect(document.querySelector('h3, p')).toBeNull();
  await draw(<NotepadPreferencesTab explainWhenUnavailable showHeading={false} />);
  expect(page()).toContain('can’t be shown right now');
});

test('sends no requests before the sign-in', async () => {
  // Overrides the sign-in from `beforeEach`. It must happen before drawing, because the tab may
  // request the templates as soon as it appears.
  dispatch(authSliceActions.setCredentials({ sessionId: null, currentUserId: 0, isLoggedIn: false }));
  await pageForTest()(<NotepadPreferencesTab />);
  expect(service.listNoteTemplates).not.toHaveBeenCalled();
});

test('detects calls only after the user has accepted the company’s notice about recording', async () => {
  const consent = { consent_notice_required: true, policy: { consent_notice_text: 'We record.' } };
  dispatch(preferencesLoaded({ ...consent, meeting_detection_enabled: true } as never));
  dispatch(consentGrantedSet(false));
  await pageForTest()(<NotepadPreferencesTab />);
  const detection = document.querySelector('[role=switch]') as HTMLInputElement;
  // The saved preference is on, yet the switch is off and the position of the prompt can't be
  // chosen: without the consent, detection counts as off for the whole form.
  expect([detection.checked, field('Meeting prompt position').disabled]).toEqual([false, true]);
  await act(async () => detection.click());
  expect(page()).toContain('We record.');
  await press('Not now');
  expect(sent).not.toHaveBeenCalled();
  // Declining isn't remembered as an answer, so the next click must show the notice again.
  await act(async () => detection.click());
  await press('Accept');
  // The preference is sent although the store already had it as true, because the user has just
  // turned on a switch that appeared off.
  await vi.waitFor(() => expect(sent).toHaveBeenCalledWith('t', { meeting_detection_enabled: true }));
  expect(detection.checked).toBe(true);
});

test.each([true, false])(
  'if turning the detection of calls on or off cannot be saved, it continues as before (%s)',
  async (before) => {
    fakeMeetingHost();
    const saved = { meeting_detection_enabled: before, auto_capture: 'prompt' } as never;
    dispatch(featureEnabledSet(true));
    dispatch(preferencesLoaded(saved));
    // Starts the assistant with the saved preference, so that the click changes a running state
    // and not just the form.
    await dispatch(startZozuriAsync());
    // Saving fails, so the preferences are loaded again. They still hold the old value, which must
    // undo the change already shown.
    sent.mockRejectedValue({ status: 500 });
    const reload = vi.spyOn(service, 'getPreferences').mockResolvedValue(saved);
    await pageForTest()(<NotepadPreferencesTab />);
    const detection = document.querySelector('[role=switch]') as HTMLInputElement;
    await act(async () => detection.click());
    // The click returns before the queued request has failed. Without waiting for the reload, the
    // test could check the state too early.
    await vi.waitFor(() => expect(reload).toHaveBeenCalledTimes(1));
    await act(settle);
    // Compares the switch and the assistant itself, since the form alone could be right while
    // detection stays in the wrong state. With `true`, for example, the click turns both off, and
    // the reload must turn both on again.
    expect([detection.checked, isZozuriArmed()]).toEqual([before, before]);
    endSession();
    KV.api = undefined;
  },
);

test('a recording continues if turning on the detection of calls could not be saved', async () => {
  const host = fakeMeetingHost();
  const saved = { meeting_detection_enabled: false } as never;
  dispatch(featureEnabledSet(true));
  dispatch(preferencesLoaded(saved));
  sent.mockRejectedValue({ status: 500 });
  // A promise runs its callback at once, so `reload` already holds the real resolver when the tab
  // is drawn. The test can then decide when the failed change is undone.
  let reload = (_preferences: never) => {};
  vi.spyOn(service, 'getPreferences').mockReturnValue(new Promise((resolve) => (reload = resolve)));
  await pageForTest()(<NotepadPreferencesTab />);
  await act(async () => (document.querySelector('[role=switch]') as HTMLInputElement).click());
  // While the reload is pending, the change is still shown as made, so detection is on although
  // the server never saved it.
  await vi.waitFor(() => expect(isZozuriArmed()).toBe(true));
  // The recording must begin within this gap. After the reload, detection is off again and the
  // case wouldn't arise.
  await act(async () => host.begin());
  await act(async () => reload(saved));
  await act(settle);
  // The preference is off again, but the host was never told to stop, so undoing the change didn't
  // end the recording.
  expect([getState().aiNotepad.preferences, host.saidOf('stop')]).toEqual([saved, []]);
  endSession();
  KV.api = undefined;
});

test.each([
  ['0', 'Tab', '30', null],
  ['91', 'Tab', '30', null],
  ['30', 'Tab', '30', null],
  ['12', 'Tab', '12', { retain_audio_days: 12 }],
  ['12', 'Enter', '12', { retain_audio_days: 12 }],
])(
  'when the user types %s as the number of days for keeping recordings, and presses %s, the field then shows %s',
  async (typed, key, shown, change) => {
    // With a maximum of 90, the rows cover a number below the range, one above it, the unchanged
    // 30, and a new valid number confirmed in two ways.
    dispatch(preferencesLoaded({ retain_audio_days: 30, policy: { max_retain_audio_days: 90 } } as never));
    await pageForTest()(<NotepadPreferencesTab />);
    const days = field('Keep recordings for (days)');
    await act(async () => {
      days.focus();
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(days, typed);
      days.dispatchEvent(new Event('input', { bubbles: true }));
    });
    await act(async () => {
      // A dispatched Tab key doesn't move the focus, so leaving the field is done with `blur`.
      // Enter must save while the field keeps the focus.
      if (key === 'Tab') days.blur();
      else days.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    });
    // The message is expected only for 0 and 91. Both 30 and 12 are valid, and only 12 differs
    // from the saved number.
    expect([days.value, page()?.includes('between 1 and 90')]).toEqual([shown, typed !== '30' && !change]);
    // Comparing the full list also proves that a new number is sent exactly once.
    expect(sent.mock.calls.map(([, patch]: unknown[]) => patch)).toEqual(change ? [change] : []);
  },
);

test('translates the name of a language, and shows the code of a language without a name', () => {
  // The part before the hyphen is " pt", which is then trimmed. Anything but a string gives an
  // empty code.
  expect([baseLanguageCode(' pt-BR '), baseLanguageCode(null)]).toEqual(['pt', '']);
  // `Intl.DisplayNames` returns the code itself if it knows no name. For "qqq" this happens in the
  // user's language and again in English, so the code is shown with a capital letter.
  expect([languageDisplayName('sw', 'de'), languageDisplayName('qqq', 'en')]).toEqual(['Suaheli', 'Qqq']);
});
