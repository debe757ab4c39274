// @vitest-environment jsdom
import { configureStore } from '@reduxjs/toolkit';
import { beforeEach, expect, it, vi } from 'vitest';
import { type RootState, rootReducer } from '../../foundation/store/rootReducer';
import { syncShortcutsToMain } from '../../preferences/shortcuts/syncShortcutsToMain';
import {
  captureIntentConsumed,
  selectClipShortcuts,
  selectPendingCapture,
  selectShortcutFeatureGates,
} from './clipsSlice';
import { startClipReplyAsync } from './startClipReplyAsync';

/**
 * The reducer overwrites both flags after each action, so nothing dispatched can sign the user out
 * or disable the recorder here. All tests share this store, and its state carries over from one to
 * the next.
 */
const { dispatch, getState } = configureStore({
  reducer: (state: RootState | undefined, action) => {
    const next = rootReducer(state, action);
    return { ...next, recorder: { ...next.recorder, featureEnabled: true }, auth: { ...next.auth, isLoggedIn: true } };
  },
  middleware: (defaults) => defaults({ serializableCheck: false, immutableCheck: false }),
});
const ask = (roomId: number) => dispatch(startClipReplyAsync({ roomId, roomName: '#launch' }));

beforeEach(() => localStorage.clear());

it('keeps only the latest request to record a video for a chat', async () => {
  // Neither 0 nor 1.5 is a positive whole number, so nothing is dispatched and `requestSeq` stays
  // 0.
  expect([await ask(0), await ask(1.5), selectPendingCapture(getState())]).toEqual([false, false, null]);
  localStorage.setItem('useClips', 'false');
  expect(await ask(5)).toBe(false);
  localStorage.clear();
  expect([await ask(5), await ask(6)]).toEqual([true, true]);
  // Refused requests use up no number: room 5 gets 1, then room 6 gets 2 and replaces it.
  const request = { action: 'clips.captureVideo', requestId: 2, sendTo: { roomId: 6, roomName: '#launch' } };
  expect(selectPendingCapture(getState())).toEqual(request);
  dispatch(captureIntentConsumed());
  expect(getState().clips).toMatchObject({ pendingCapture: null, panelKeepAlive: true });
});

it('registers only the shortcuts of enabled features', async () => {
  const apply = vi.fn(async () => ({ 'clips.captureVideo': true }));
  await dispatch(syncShortcutsToMain(apply));
  // The mock declares no parameters, so its calls are typed as empty tuples and need the cast.
  const [given] = apply.mock.calls[0] as unknown as [Record<string, string>];
  expect(Object.keys(given).every((id) => id.startsWith('clips.'))).toBe(true);
  expect(Object.keys(selectClipShortcuts(getState())).length).toBeGreaterThan(Object.keys(given).length);
  await dispatch(syncShortcutsToMain(() => Promise.reject(new Error('no host'))));
  // The rejected call must neither make the dispatch throw nor erase the result of the first one.
  expect(getState().clips.registration).toEqual({ 'clips.captureVideo': true });
});

it('until the server reports the enabled features, uses those that were enabled in the last run', () => {
  const { recorder, desktopBootstrap, ...rest } = getState();
  const remembered = { userId: '7', rail: { apps: [{ key: 'ai_notepad', accessible: true }] } };
  // Null lets `??` fall through to the remembered apps, whereas false would end the lookup. The
  // recorder isn't among those apps, so its gate is false. This state bypasses the store, whose
  // reducer would set `featureEnabled` back to true.
  const started = {
    recorder: { ...recorder, featureEnabled: null },
    desktopBootstrap: { ...desktopBootstrap, remembered },
  };
  expect(selectShortcutFeatureGates({ ...rest, ...started } as unknown as RootState)).toEqual({
    recorder: false,
    notepad: true,
  });
});
