/*
 * Drives the handlers of the meeting assistant with messages from a fake main page, and checks
 * what the page gets back, what is pushed to it and what the shared state contains. No agent
 * program exists here, so the assistant runs degraded, and transcripts are handed straight to its
 * manager. The handlers are installed anew for each test, but `zozuriState` is one object for the
 * whole module, so the stop in `afterEach` has to end what a test has started. A test that records
 * sends `zozuri:start`, then `zozuri:userLoggedIn`, then `zozuri:capture-start`.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getSidecarPaths } from '../../packages/zozuri-lib/main/getSidecarPaths';
import { setSignedInUser } from '../signedInUserKey';
import { hostState } from '../startup/hostState';
import { app, BrowserWindow, ipcMain, resetFakeElectron } from '../testing/fakeElectron';
import { fromPage } from '../testing/fromPage';
import { requestRelayTicket } from './relayTickets';
import { getZozuriCaptureState, installZozuriHandlers, isZozuriCaptureActive, setDictating } from './zozuriService';
import { zozuriState } from './zozuriState';

// Vitest moves this call above the imports, so the service already gets the fake when it loads.
// The two empty objects make these names importable, without any function behind them.
vi.mock('electron', async () => ({
  ...(await import('../testing/fakeElectron')),
  systemPreferences: {},
  desktopCapturer: {},
}));
vi.mock('../../packages/zozuri-lib/main/getSidecarPaths', () => ({ getSidecarPaths: vi.fn(() => ({})) }));

let main: BrowserWindow;
const onRecordingChange = vi.fn();

beforeEach(() => {
  resetFakeElectron();
  // A new folder per test, so that no file saved under `userData` carries over to the next one.
  app.userData = mkdtempSync(join(tmpdir(), 'host-'));
  // `installZozuriHandlers` registers its channels again below. With the old listeners still
  // there, one message would be handled twice.
  ipcMain.removeAllListeners();
  ipcMain.requests.clear();
  for (const level of ['log', 'debug', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  main = new BrowserWindow();
  hostState.mainWindow = main as never;
  installZozuriHandlers(() => hostState.mainWindow, { onCaptureStateChange: () => {}, onRecordingChange });
});
afterEach(async () => {
  // Sent through `main`, so a test that destroys this window has to put a live one in its place.
  await fromPage(main, 'zozuri:stop');
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Returns the payloads sent to the current `main` on one channel, in the order of sending.
 */
const told = (channel: string) => main.webContents.sent.filter(([name]) => name === channel).map(([, value]) => value);

test('the user can record a meeting even without the program that detects calls', async () => {
  vi.mocked(getSidecarPaths).mockReturnValue({} as ReturnType<typeof getSidecarPaths>);
  const degraded = { ok: false, degraded: true, reason: 'agent-missing' };
  expect(await fromPage(main, 'zozuri:start', {})).toEqual(degraded);
  await fromPage(main, 'zozuri:userLoggedIn');
  await fromPage(main, 'zozuri:capture-start');
  expect([isZozuriCaptureActive(), onRecordingChange.mock.lastCall]).toEqual([true, [true]]);
  // The missing engine is reported some time after the capture has begun, so this has to wait for
  // it.
  await vi.waitFor(() => expect(getZozuriCaptureState()?.problems).toEqual(['engine-missing']));

  expect(await fromPage(main, 'zozuri:start', {})).toEqual({ ...degraded, alreadyRunning: true });
  await fromPage(main, 'zozuri:capture-start');
  // One focus message for each of the two capture requests. The second request didn't begin
  // another recording.
  expect(told('zozuri:capture-focus')).toHaveLength(2);
  expect(getZozuriCaptureState()?.recording).toBe(true);
  await fromPage(main, 'zozuri:stop');
  expect([isZozuriCaptureActive(), getZozuriCaptureState()?.recording]).toEqual([false, false]);
});

test('a finished meeting waits until the main page can save it, but is dropped when the user signs out', async () => {
  await fromPage(main, 'zozuri:start', {});
  await fromPage(main, 'zozuri:userLoggedIn');
  // The handler of `zozuri:capture-finish` doesn't return the promise of the finish. The second
  // call, straight to the manager, gives the test something to wait for.
  const finish = async (text: string) => {
    await fromPage(main, 'zozuri:capture-start');
    zozuriState.running?.manager.handleTranscript({ text, isFinal: true, source: 'mic' });
    await fromPage(main, 'zozuri:capture-finish');
    await zozuriState.running?.manager.finishCapture();
  };
  // The arguments describe a reload: not within the same document (`false`), and in the main frame
  // (`true`). From then on, a meeting has no receiver until the page reports the user again.
  main.webContents.emit('did-start-navigation', {}, '', false, true);
  await finish('first');
  expect(told('zozuri:submit-meeting')).toEqual([]);
  await fromPage(main, 'zozuri:userLoggedIn');
  expect(told('zozuri:submit-meeting')).toMatchObject([{ transcript: 'Me: first', segments: [{ speaker: 'you' }] }]);

  // A crashed page can't receive `second` either. The stop then discards it, so after the next
  // sign-in the count is still 1, from `first`.
  main.webContents.emit('render-process-gone', {}, {});
  await finish('second');
  await fromPage(main, 'zozuri:stop');
  await fromPage(main, 'zozuri:start', {});
  await fromPage(main, 'zozuri:userLoggedIn');
  expect(told('zozuri:submit-meeting')).toHaveLength(1);
});

test('a stop ends the running recording at once, and returns it with the words that are transcribed only afterwards', async () => {
  await fromPage(main, 'zozuri:start', {});
  await fromPage(main, 'zozuri:userLoggedIn');
  await fromPage(main, 'zozuri:capture-start');
  // Kept in a variable, because `zozuriState.running` no longer leads to this manager after the
  // stop.
  const manager = zozuriState.running?.manager;
  // Not awaited yet: the next check must see the recording ended before the response arrives.
  const response = fromPage(main, 'zozuri:stop');
  expect([isZozuriCaptureActive(), getZozuriCaptureState()?.recording]).toEqual([false, false]);
  manager?.handleTranscript({ text: 'last words', isFinal: true, source: 'mic' });
  expect(await response).toMatchObject({ meetings: [{ transcript: 'Me: last words' }] });
  // The meeting travels in the response alone. If it were also submitted, the page would get it
  // twice.
  expect(told('zozuri:submit-meeting')).toEqual([]);
});

test('forgets at the sign-out which meeting the user has next, so that the next user does not see its title', async () => {
  await fromPage(main, 'zozuri:setMeetingContext', { title: 'Salaries' });
  expect(zozuriState.meetingContext?.title).toBe('Salaries');
  await fromPage(main, 'zozuri:userLoggedOut');
  expect(zozuriState.meetingContext).toBeNull();
});

test('when the user signs out right after the page was reloaded, the recording ends, and the next user gets no earlier one', async () => {
  const signIn = async (person: string) => {
    setSignedInUser(person);
    await fromPage(main, 'zozuri:start', {});
    await fromPage(main, 'zozuri:userLoggedIn');
  };
  await signIn('acme|7');
  const manager = zozuriState.running?.manager;
  await fromPage(main, 'zozuri:capture-start');
  manager?.handleTranscript({ text: 'secret', isFinal: true, source: 'mic' });
  await fromPage(main, 'zozuri:capture-finish');
  // Now one meeting is finished but perhaps not yet delivered, and a second one is being recorded.
  // The sign-out has to deal with both, without a `zozuri:userLoggedOut` from the page.
  await fromPage(main, 'zozuri:capture-start');
  setSignedInUser(null);
  expect(getZozuriCaptureState()?.recording).toBe(false);
  // Lets the old meeting finish first, so that the last check would notice if it reached the next
  // user.
  await manager?.finishCapture();
  await signIn('acme|8');
  expect(told('zozuri:submit-meeting')).toEqual([]);
});

test('the host asks the page for a ticket for cloud transcription, and stops waiting after eight seconds', async () => {
  vi.useFakeTimers();
  const given = requestRelayTicket({ sessionId: 'cap-1' });
  const [request] = told('zozuri:request-relay-ticket') as { requestId: string }[];
  // An answer with an unknown id must not settle the open request, or `given` would become
  // `other`.
  await fromPage(main, 'zozuri:relay-ticket', { requestId: 'unknown', ticket: 'other' });
  await fromPage(main, 'zozuri:relay-ticket', { requestId: request?.requestId, ticket: 'ticket' });
  expect(await given).toBe('ticket');
  const missing = requestRelayTicket({});
  vi.advanceTimersByTime(8000);
  expect(await missing).toBeNull();
  main.destroy();
  // The fake clock stands still here, so this `null` has to come at once and not from the timeout.
  expect(await requestRelayTicket({})).toBeNull();
  // `afterEach` still sends a stop from `main`, which needs a window that isn't destroyed.
  hostState.mainWindow = new BrowserWindow() as never;
  main = hostState.mainWindow as never;
});

test('no toast offers to record a scheduled meeting while the user is dictating', async () => {
  await fromPage(main, 'zozuri:start', {});
  await fromPage(main, 'zozuri:userLoggedIn');
  // A toast is a window of its own, so one more window than before means that the offer was shown.
  const isPrompted = async () => {
    const before = BrowserWindow.all.length;
    await fromPage(main, 'zozuri:prompt-meeting', {});
    return BrowserWindow.all.length > before;
  };
  setDictating(true);
  expect(await isPrompted()).toBe(false);
  setDictating(false);
  expect(await isPrompted()).toBe(true);
});
