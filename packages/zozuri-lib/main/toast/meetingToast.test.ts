/*
 * Checks the toast's window, its default page and the calculation of its position, using a fake
 * Electron. The fake keeps its open windows in `BrowserWindow.all`, which all tests share, so it
 * is reset before each test. Nothing is displayed or loaded: tests emit window events themselves
 * and look at the recorded calls.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { BrowserWindow, resetFakeElectron } from '../../../../main/testing/fakeElectron';
import { normalizeAgentUpdate } from '../agent/callSignal';
import type { ManagerContext } from '../agent/managerContext';
import { buildToastHTML } from './buildToastHTML';
import { createMeetingToast } from './createMeetingToast';
import { resolveEffectiveToastCorner, resolveToastPosition } from './toastPosition';

// Vitest moves this call above the imports, so the toast code receives the same fake
// `BrowserWindow` that the tests inspect.
vi.mock('electron', () => import('../../../../main/testing/fakeElectron'));

beforeEach(resetFakeElectron);

/** Any existing file will do, because the tests don't really load the page. */
const toastHtmlPath = import.meta.filename;

/**
 * Supplies only the parts of the context that the toast reads, hence the cast. The update names no
 * matched app, so the toast has to fall back to 'zoom' from the gate.
 */
function createToast(options: ManagerContext['options'] = {}) {
  const log = vi.fn();
  const current = normalizeAgentUpdate({ diagnostics: { otherRecorderNames: ['Ada', 'Grace'] } });
  const gate = { state: { lastMatchedApp: 'zoom' } };
  return { log, toast: createMeetingToast({ options, log, current, gate } as unknown as ManagerContext) };
}
/**
 * Looks up the window at the time of the call, so it has to be called after `open`.
 */
const onlyWindow = () => BrowserWindow.all[0] as BrowserWindow;
const prompt = { mode: 'prompt', autoCloseMs: 600_000 } as const;

test("the toast shows the host's page in the chosen corner, and does not take the keyboard focus", () => {
  // The title has a space and 130 letters. Because it is trimmed first, 120 letters remain;
  // cutting first would leave only 119.
  const getMeetingContext = () => ({ title: ` ${'x'.repeat(130)}`, startsAt: '2026-01-05T09:00:00Z' });
  const size = { toastWidth: 420, toastHeight: 124, getToastCorner: () => 'bottom-left' };
  const onToastPlaced = vi.fn();
  const { toast } = createToast({ toastHtmlPath, getMeetingContext, onToastPlaced, ...size });
  toast.open(prompt);
  const win = onlyWindow();
  expect(onToastPlaced).toHaveBeenCalledExactlyOnceWith(win);
  // The x of 16 is the margin on the left. The y of 760 leaves 124 pixels for the toast and 16 for
  // the margin above the work area's lower edge at 900.
  expect(win.options).toMatchObject({ x: 16, y: 760, width: 420, height: 124, focusable: false, alwaysOnTop: true });
  const query = {
    mode: 'prompt',
    autoCloseMs: '600000',
    persistent: '1',
    otherRecorder: 'Ada, Grace',
    meetingTitle: 'x'.repeat(120),
    meetingStartsAt: '2026-01-05T09:00:00Z',
    app: 'zoom',
  };
  expect(win.loadFile).toHaveBeenCalledWith(toastHtmlPath, { query });
  expect(win.visible).toBe(false);
  win.emit('ready-to-show');
  expect([win.visible, win.focused]).toEqual([true, false]);
});

test('a new toast replaces the one that is still open', () => {
  const { toast } = createToast();
  toast.open(prompt);
  const first = onlyWindow();
  // Stands for a countdown started by the caller. The second `open` has to cancel it, or the old
  // countdown would act on the new toast.
  toast.state.autoCloseTimer = setTimeout(() => {}, 0);
  toast.open(prompt);
  expect([BrowserWindow.all.length, first.destroyed, toast.state.autoCloseTimer]).toEqual([1, true, null]);
  // Imitates a page that becomes ready only after its toast was replaced. The old window must stay
  // hidden.
  first.emit('ready-to-show');
  expect([first.visible, toast.isOpen()]).toEqual([false, true]);
  toast.closeZozuriNotification();
  expect([BrowserWindow.all.length, toast.isOpen()]).toEqual([0, false]);
});

test("the toast shows its default page when the host's page fails to load", async () => {
  const { toast, log } = createToast({ toastHtmlPath });
  // The window is created inside `open`, which calls `loadFile` straight away, so the failure has
  // to be set up in between. Replacing `push` allows this at the moment when the fake adds the
  // window to its list. The replacement then has to fill the list itself.
  const made = vi.spyOn(BrowserWindow.all, 'push').mockImplementation((...windows) => {
    for (const win of windows) win.loadFile.mockRejectedValue(new Error('unreadable'));
    BrowserWindow.all = windows;
    return 1;
  });
  toast.open(prompt);
  made.mockRestore();
  // The default page is loaded only after the rejected promise has been handled, which is later
  // than the return of `open`.
  await vi.waitFor(() => expect(onlyWindow().loadURL).toHaveBeenCalledOnce());
  expect(log).toHaveBeenCalledWith('error', '[zozuri] toast loadFile failed: unreadable');
});

test("the default page of the toast uses the company's texts and colours, but escapes markup in them", () => {
  const toastLogoSvg = '<svg viewBox="0 0 1 1"></svg>';
  // Mixes usable and unusable values. The body text 7 and the broken primary colour give way to
  // defaults, and NaN gives way to the branding's 2000.4, which is rounded to 2000.
  const page = buildToastHTML({
    branding: {
      strings: { toastTitle: '<b>Notes</b>', toastBody: 7 },
      colors: { primary: 'red;} body {', toastText: '#123' },
      icons: { toastLogoSvg },
      timing: { toastAutoCloseMs: 2000.4 },
    },
    autoCloseMs: Number.NaN,
  });
  for (const part of ['&lt;b&gt;Notes', 'Audio call detected', '#FFC502', 'color: #123', toastLogoSvg, 'fill 2000ms']) {
    expect(page).toContain(part);
  }
  expect(page).not.toContain('red;}');
  expect(buildToastHTML({ branding: { icons: { toastLogoSvg: '<img src=x>' }, colors: null } })).not.toContain('<img');
});

// In the wide area, x is 1920 - 420 - 16 = 1484 and the lower y is 1080 - 124 - 16 = 940. In the
// narrow one, 300 - 420 - 16 is negative, so x is held at the area's left edge, 0.
test.each([
  ['top-right', 1920, { x: 1484, y: 16 }],
  ['bottom-left', 1920, { x: 16, y: 940 }],
  ['top-right', 300, { x: 0, y: 16 }],
])('places a toast at the %s of a work area that is %i pixels wide', (corner, width, place) => {
  const workArea = { x: 0, y: 0, width, height: 1080 };
  expect(resolveToastPosition({ corner, workArea, toastW: 420, toastH: 124 })).toEqual(place);
});

// The getter's answer is trimmed and put in lower case before it is checked. 'left' alone is no
// corner, so the fixed one is used, and with neither a getter nor a valid fixed corner the result
// is 'top-right'.
test.each<[unknown, unknown, string]>([
  [() => ' Bottom-Right ', 'top-left', 'bottom-right'],
  [() => 'left', 'top-left', 'top-left'],
  [() => JSON.parse(''), 'bottom-left', 'bottom-left'],
  [null, 7, 'top-right'],
])(
  'the toast opens in the corner that the host chooses, or in the fixed corner if the host chooses no valid one (case %#)',
  (getter, fixed, corner) => {
    expect(resolveEffectiveToastCorner(getter, fixed)).toBe(corner);
  },
);
