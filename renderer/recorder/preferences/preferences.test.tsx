// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { VisibilityChoice } from '../library/VisibilityChoice';
import { configLoaded, featureEnabledSet } from '../recorderSlice';
import { recorderService as service } from '../service/recorderService';
import { RecorderPreferencesTabContainer } from './RecorderPreferencesTabContainer';

const { dispatch } = store;

it('sends only changed preferences, because the user may have changed the others on another computer', async () => {
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(featureEnabledSet(true));
  const preferences = {
    defaultVisibility: 'company',
    ownDefaultVisibility: 'company',
    visibilityEnforced: false,
  } as const;
  // Both switches start as on, so one click on the first turns `defaultTranscribe` to false.
  const settled = { ...preferences, defaultTranscribe: true, notifyFirstView: true };
  dispatch(configLoaded({ settings: null, preferences: settled, capabilities: null }));
  // The response names another visibility than the stored 'company', although the user doesn't
  // touch it here. The last check relies on this difference.
  const update = vi.spyOn(service, 'updatePreferences').mockResolvedValue({ default_visibility: 'private' } as never);
  await pageForTest()(<RecorderPreferencesTabContainer />);
  // Takes the first switch in document order, which is the one for `transcribe`.
  const [transcribe] = document.querySelectorAll<HTMLInputElement>('input[role="switch"]');
  await act(async () => transcribe?.click());
  // Save is the last button of the form.
  await act(async () => [...document.querySelectorAll('button')].at(-1)?.click());
  // Unchanged preferences are passed as undefined. The round trip through JSON drops such keys, as
  // it does in a request body.
  expect(JSON.parse(JSON.stringify(update.mock.lastCall?.[1]))).toEqual({ defaultTranscribe: false });
  // The form shows the visibility from the response, not the one that was loaded before.
  expect(document.querySelector<HTMLInputElement>('input[value="private"]')?.checked).toBe(true);
});

it('a click on the description of a visibility selects it', async () => {
  const choose = vi.fn();
  await pageForTest()(<VisibilityChoice label="" value="company" withPublic disabled={false} onChange={choose} />);
  // Goes from the input up to the whole option and then down to its description, so that the click
  // lands on the text and not on the input itself.
  const choice = document.querySelector('input[value="private"]')?.closest('.mantine-Radio-root');
  await act(async () => choice?.querySelector<HTMLElement>('.mantine-Radio-description')?.click());
  expect(choose.mock.calls).toEqual([['private']]);
});
