// @vitest-environment jsdom
import { beforeEach, describe, expect, it } from 'vitest';
import { builtInReleases } from '../../common/releaseNotes';
import { supportedLanguages } from '../../common/Translator';
import type { UpdateState } from '../../common/updateState';
import { KV } from '../foundation/KV';
import { store } from '../foundation/store/store';
import { getLocalPref, setLocalPref } from '../preferences/localPref';
import { builtInReleaseNotes } from './builtInReleaseNotes';
import { requiredUpdateView } from './requiredUpdateView';
import { updateSectionView } from './updateSectionView';
import { keepOldKeys, noteWindowsKeysChange, windowsKeysChangeRows } from './windowsKeysChange';

/**
 * Noon in local time, so the expected clock time is the same in every time zone.
 */
const NOON = new Date(2026, 10, 18, 12).getTime();

/**
 * Builds a complete state from the few fields that matter to a test. The changes are spread last,
 * so they replace the defaults. The last check lies 3,600,000 ms, or one hour, before noon, which
 * gives the 11:00 AM expected below.
 */
const state = (changes: Partial<UpdateState>): UpdateState => ({
  phase: 'idle',
  policy: 'auto',
  currentVersion: '2.0.0',
  channel: 'production',
  availableVersion: '2.1.0',
  progress: null,
  error: null,
  held: false,
  lastCheckedAt: NOON - 3_600_000,
  requiredVersion: null,
  ...changes,
});

// The app's list says en-US where the notes use en, so the name is adapted before comparing. Both
// lists are sorted because only their content matters. If no release is found, the empty list
// makes the test fail.
it('the app has release notes in every language', () => {
  const [release] = builtInReleases(builtInReleaseNotes, '2.0.0');
  const languages = supportedLanguages.map((language) => language.replace('en-US', 'en'));
  expect(Object.keys(release?.notes ?? {}).sort()).toEqual(languages.sort());
});

// Each row holds the changed fields, followed by the expected pill text, detail, operation, check
// state and version with notes. The first row combines the policy off with the phase ready to
// prove that the policy wins.
it.each<[Partial<UpdateState>, ...unknown[]]>([
  [
    { policy: 'off', phase: 'ready' },
    'Off',
    'Updates are turned off in development builds.',
    undefined,
    'hidden',
    null,
  ],
  [{ policy: 'managed' }, 'Managed by IT', 'Updates are installed by your IT department.', undefined, 'hidden', null],
  [{ phase: 'up-to-date' }, 'Up to date', 'You have the latest version, 2.0.0.', undefined, 'enabled', null],
  [{ phase: 'error' }, "Couldn't check", expect.stringContaining("didn't answer"), 'check', 'hidden', null],
  [
    { phase: 'downloading', progress: 40 },
    'Downloading',
    'Version 2.1.0: 40% downloaded.',
    undefined,
    'disabled',
    '2.1.0',
  ],
  [{ phase: 'ready', held: true }, 'Ready', expect.stringContaining('once your call'), 'restart', 'hidden', '2.1.0'],
  [
    { policy: 'download', phase: 'available' },
    'New version',
    'Version 2.1.0 is available.',
    'download',
    'enabled',
    '2.1.0',
  ],
])('in the preferences, describes the update state %o', (changes, pill, detail, operation, check, whatsInIt) => {
  const view = updateSectionView(state(changes), NOON);
  const shown = [view.pill?.text, view.detail, view.action?.operation, view.check, view.whatsInIt];
  expect(shown).toEqual([pill, detail, operation, check, whatsInIt]);
  // A row without a policy uses the default auto, for which the time is shown. The managed row
  // hides it because the default state requires no version.
  const isCheckShown = !['off', 'managed'].includes(changes.policy ?? '');
  expect(view.lastChecked).toBe(isCheckShown ? 'Last checked at 11:00 AM' : null);
});

// The offered version is 2.1.0 and the required one 2.0.5, so the texts reveal which of them is
// used. The last row removes the offer, and the text then names 2.0.5.
it.each<[Partial<UpdateState>, string | undefined, string | undefined, string]>([
  [{ requiredVersion: null, phase: 'ready' }, undefined, undefined, ''],
  [{ phase: 'ready' }, 'block', 'restart', 'Version 2.1.0 is ready.'],
  [{ phase: 'ready', held: true }, 'notice', undefined, 'A required update is ready.'],
  [{ phase: 'needs-password' }, 'block', 'allow', 'Choose Allow updates'],
  [{ phase: 'available', policy: 'download' }, 'block', 'download', 'Download and install it'],
  [{ phase: 'ready', policy: 'managed', availableVersion: null }, 'notice', undefined, 'Version 2.0.5 is required.'],
])('describes a required update in the state %o', (changes, stage, kind, detail) => {
  // The required version comes before the changes, so that the first row can set it back to null.
  const view = requiredUpdateView(state({ requiredVersion: '2.0.5', ...changes }));
  expect([view?.stage, view?.action?.kind]).toEqual([stage, kind]);
  // Every text contains the empty string, so for the first row only the comparison of stage and
  // kind above proves anything.
  expect(view?.detail ?? '').toContain(detail);
});

describe('changed default shortcuts on Windows', () => {
  const isPending = () => store.getState().clips.windowsKeysChangePending;

  // The store is shared and isn't reset here, so a pending flag would carry over into the next
  // test. The stub answers the requests that applying shortcuts may send.
  beforeEach(() => {
    localStorage.clear();
    KV.api = { ipc: { invoke: async () => ({}), send() {} } } as never;
  });

  it('never shows the notice about changed shortcuts to users whose first version already had the new shortcuts', () => {
    // Null stands for no earlier version and marks the question as answered. The second call, now
    // with a stored version, must therefore change nothing.
    store.dispatch(noteWindowsKeysChange(null, 'win32'));
    store.dispatch(noteWindowsKeysChange('1.0.0', 'win32'));
    expect([isPending(), getLocalPref().windowsKeysChangeAnswered]).toEqual([false, true]);
  });

  it('restores the old shortcuts, except for keys that the user has chosen for another action', () => {
    setLocalPref({ shortcuts: { 'clips.recordStop': 'Control+Alt+P' } });
    store.dispatch(noteWindowsKeysChange('1.0.0', 'win32'));
    expect(isPending()).toBe(true);
    const rows = windowsKeysChangeRows(getLocalPref().shortcuts, { recorder: true, notepad: false });
    // The first shortcut is missing because the user has chosen its keys, the second because the
    // notepad gate is closed.
    expect(rows.map(({ id }) => id)).not.toContain('clips.recordStop');
    expect(rows.map(({ id }) => id)).not.toContain('notepad.quickNote');
    store.dispatch(keepOldKeys(rows));
    const { shortcuts, windowsKeysChangeAnswered } = getLocalPref();
    expect([isPending(), windowsKeysChangeAnswered]).toEqual([false, true]);
    expect(shortcuts).toMatchObject({
      'clips.recordStop': 'Control+Alt+P',
      'clips.captureVideo': 'CommandOrControl+Shift+V',
    });
    // Old keys that another action uses now are not restored, so this shortcut gets no override
    // and keeps its new default.
    expect(shortcuts).not.toHaveProperty('clips.recordPause');
  });
});
