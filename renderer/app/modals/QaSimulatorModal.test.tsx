// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { KV } from '../../foundation/KV';
import { platform } from '../../foundation/platform/platform';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { toggleQaSimulatorModal } from '../../modals/qaSimulatorModal';
import { ModalHost } from './ModalHost';

/** The host's responses, keyed by channel. */
let host: Record<string, () => unknown>;
/**
 * Channels in the order they were requested. A name is recorded before the response is looked up,
 * so a request counts even if the host has no answer for it.
 */
const asked: string[] = [];

beforeEach(() => {
  asked.length = 0;
  vi.useFakeTimers();
  // Looks up the response at each request, so a test can change what the next probe finds by
  // changing `host` or a variable that its functions read. A channel without an entry resolves to
  // undefined.
  const invoke = async (channel: string) => {
    asked.push(channel);
    return host[channel]?.();
  };
  KV.api = { ipc: { invoke, send() {} } } as never;
  store.dispatch({ type: 'navigation/resetStates' });
  onTestFinished(() => void vi.useRealTimers());
});

/**
 * The environment is replaced before the first render, and the lazily imported dialog code must
 * have arrived before a test can look for the dialog.
 */
async function showIn(buildEnv: string) {
  vi.spyOn(platform.env, 'buildEnv', 'get').mockReturnValue(buildEnv);
  await pageForTest()(<ModalHost />);
  await act(() => vi.dynamicImportSettled());
}

const toggle = (isOpen: boolean) => act(async () => store.dispatch(toggleQaSimulatorModal(isOpen)));
/**
 * The async variant also runs promise callbacks between timers. The polling needs this, because it
 * awaits a probe after each pause.
 */
const wait = (ms: number) => act(async () => vi.advanceTimersByTimeAsync(ms));
const dialog = () => document.querySelector('[role=dialog]');
const frame = () => dialog()?.querySelector('iframe')?.src;

it('does not open the load tester in production builds', async () => {
  await showIn('production');
  await toggle(true);
  expect([dialog(), asked]).toEqual([null, []]);
});

it('starts the load tester’s dashboard when the dialog opens, and shows it immediately the next time', async () => {
  let isUp = false;
  host = { 'qaSimulator:probe': () => ({ reachable: isUp }), 'qaSimulator:start': () => ({ started: true }) };
  await showIn('qa');
  await toggle(true);
  expect(dialog()?.textContent).toContain('Starting the QA Simulator…');
  isUp = true;
  // One pause of the polling loop lasts 800 ms. The probe after it is the first one that sees
  // `isUp` as true.
  await wait(800);
  expect(frame()).toBe('http://127.0.0.1:3000/');
  await toggle(false);
  // Forgets the requests of the first opening. The empty list below then proves that reopening
  // neither probes nor starts anything.
  asked.length = 0;
  await toggle(true);
  expect([frame(), asked]).toEqual(['http://127.0.0.1:3000/', []]);
});

it('explains why the load tester’s dashboard is missing, and tries again when the user clicks "Retry"', async () => {
  host = {
    'qaSimulator:probe': () => Promise.reject(new Error('gone')),
    'qaSimulator:start': () => ({ started: false, reason: 'simulator-not-found' }),
  };
  await showIn('qa');
  await toggle(true);
  // The polling gives up at the end of its 19th pause, after 19 × 800 = 15,200 ms, so 16 seconds
  // are enough to see the explanation.
  await wait(16_000);
  expect(dialog()?.textContent).toContain('Could not find the qa-chat-simulator/ folder next to the app.');
  // No time has to pass after the click, because the probe that precedes the start request already
  // succeeds.
  host = { 'qaSimulator:probe': () => ({ reachable: true }) };
  const retry = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Retry');
  await act(async () => retry?.click());
  expect(frame()).toBe('http://127.0.0.1:3000/');
});
