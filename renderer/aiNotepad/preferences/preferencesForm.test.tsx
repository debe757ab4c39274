// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { AppNav } from '../../foundation/session/AppNav';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { configLoaded, consentGrantedSet, preferencesLoaded } from '../aiNotepadSlice';
import type { NotepadPreferences } from '../records/settingsRecords';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { NotepadPreferencesTab } from './NotepadPreferencesTab';

const { dispatch } = store;
/**
 * Does nothing if no button has exactly this text. A missing button therefore shows up only in a
 * later expectation.
 */
const press = (name: string) =>
  act(async () => [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name)?.click());
const detection = () => document.querySelector('[role="switch"]') as HTMLInputElement;

async function draw(preferences: NotepadPreferences) {
  dispatch(configLoaded({ capture_enabled: true }));
  dispatch(preferencesLoaded(preferences));
  dispatch(consentGrantedSet(false));
  await pageForTest()(<NotepadPreferencesTab />);
}

/**
 * The patches in the order in which they were sent, including the one that reports the consent.
 */
let sent: unknown[];
beforeEach(() => {
  vi.restoreAllMocks();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  AppNav.Set('useAiNotepad', 'true');
  sent = [];
  vi.spyOn(service, 'listNoteTemplates').mockResolvedValue({ templates: [], default_template_id: null } as never);
  // Answers with the complete preferences, because the answer to the last change replaces those in
  // the store. With the patch alone, the form would lose the policy and the other fields after the
  // first save.
  vi.spyOn(service, 'updatePreferences').mockImplementation(async (_token, patch) => {
    sent.push(patch);
    return { ...store.getState().aiNotepad.preferences, ...patch } as never;
  });
});

it('detects meetings only after the user has accepted the company’s notice about recording', async () => {
  await draw({
    meeting_detection_enabled: true,
    consent_notice_required: true,
    policy: { consent_notice_text: 'Ask!' },
  });
  // The saved preference is on, but without the consent the switch must appear off.
  expect(detection().checked).toBe(false);
  await act(async () => detection().click());
  expect(document.body.textContent).toContain('Ask!');
  await press('Not now');
  // Declining must leave no trace on the server: neither a consent nor a changed preference.
  expect(sent).toEqual([]);
  await act(async () => detection().click());
  await press('Accept');
  // The consent is reported outside the queue for changes of preferences, so the test doesn't rely
  // on the order of the two requests.
  await vi.waitFor(() =>
    expect(sent).toEqual(
      expect.arrayContaining([{ capture_consent_granted: true }, { meeting_detection_enabled: true }]),
    ),
  );
});

it('accepts a number of days for keeping recordings only up to the maximum that the company has set', async () => {
  await draw({ retain_audio_days: 20, default_language: 'pt-BR', policy: { max_retain_audio_days: 60 } });
  const field = document.querySelector('input[type="number"]') as HTMLInputElement;
  const enter = async (text: string) => {
    // React remembers the value last set through the element's own property and ignores an input
    // event that brings no new one. The setter of the prototype bypasses this, so that React
    // notices the typed text.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, text);
    await act(async () => field.dispatchEvent(new Event('input', { bubbles: true })));
    // React's `onBlur` listens to focusout, which bubbles, and not to blur. The number is checked
    // when the user leaves the field, not while they type.
    await act(async () => field.dispatchEvent(new FocusEvent('focusout', { bubbles: true })));
  };
  // One more than the company's maximum of 60, so the field returns to the saved 20 and nothing is
  // sent.
  await enter('61');
  expect(field.value).toBe('20');
  expect(document.body.textContent).toContain('Enter a whole number between 1 and 60.');
  // A valid number that equals the saved one must not cause a request either.
  await enter('20');
  expect(sent).toEqual([]);
  await enter('45');
  await vi.waitFor(() => expect(sent).toEqual([{ retain_audio_days: 45 }]));
  // The language is stored with a region, "pt-BR", but the form shows the name of the base
  // language "pt".
  const values = [...document.querySelectorAll('input')].map(({ value }) => value);
  expect(values).toContain('Portuguese');
});
