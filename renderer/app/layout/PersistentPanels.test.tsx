// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { bootstrapLoaded } from '../../bootstrap/desktopBootstrapSlice';
import { loadingViews } from '../../foundation/inputGuard/viewChanges';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { PersistentPanels } from './PersistentPanels';

/**
 * The mocked module below stores its `resolve` here, so the test decides when loading ends.
 */
let finish = () => {};
/**
 * `vi.mock` is moved above ordinary declarations, so the spy its factory uses is hoisted too.
 */
const load = vi.hoisted(() => vi.fn());
vi.mock('../../home/TodayContainer', async () => {
  load();
  await new Promise<void>((resolve) => {
    finish = resolve;
  });
  return { TodayContainer: () => 'Today' };
});

it('loads a hidden panel in the background without blocking Enter and letters in the visible app', async () => {
  const draw = pageForTest();
  // Runs idle work on a timer, so the test doesn't depend on the environment having idle
  // callbacks.
  vi.stubGlobal('requestIdleCallback', (work: () => void) => setTimeout(work));
  const rail = { landing: 'chat', apps: [{ key: 'home', accessible: true }] };
  store.dispatch(bootstrapLoaded({ rail } as never));
  await draw(<PersistentPanels />);
  await vi.waitFor(() => expect(load).toHaveBeenCalled());
  // Gives React a turn, so that a view mounted too early would be counted below.
  await act(async () => {});
  // The import is still pending here, yet no view may be registered as loading.
  expect(loadingViews.size).toBe(0);
  await act(async () => finish());
  await vi.waitFor(() => expect(document.querySelector('main')?.textContent).toBe('Today'));
});
