// @vitest-environment jsdom
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import type { SideWindowBridges } from '../../common/sideWindowBridges';
import type { CaptureBarView } from '../../common/zozuri/zozuriRecords';

type Bridge = SideWindowBridges['captureBar'];

/**
 * A running recording without warnings, question or notice. Tests spread it and replace only the
 * fields that matter to them.
 */
const shown: CaptureBarView = {
  lang: 'en-US',
  platform: 'linux',
  strings: { pause: 'Pause', resume: 'Resume', stop: 'Stop', addLinePlaceholder: 'Add a line', keepRecording: 'Keep' },
  isOver: false,
  paused: false,
  elapsed: '0:59',
  elapsedLabel: 'Recording for 0:59',
  levels: { mic: 0.25, system: 0 },
  warnings: [],
  question: null,
  notice: null,
};

/**
 * Calls that the page made to the bridge, in order, each as the method name followed by its
 * arguments.
 */
let sent: unknown[][];
/**
 * The handlers that the page registers on the bridge. Tests call them to play the part of the
 * other side.
 */
let showView: Parameters<Bridge['onView']>[0];
let tellResult: Parameters<Bridge['onLineResult']>[0];

beforeEach(async () => {
  // The page and its drawing code keep state in their modules, such as what was drawn last.
  // Without the reset, a later test would skip drawing into its new body.
  vi.resetModules();
  const page = new DOMParser().parseFromString(readFileSync(join(__dirname, 'index.html'), 'utf8'), 'text/html');
  // Replacing the whole body also drops the listeners that the previous test's page had added to
  // it.
  document.body.replaceWith(page.body);
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
    },
  );
  sent = [];
  const send =
    (name: string) =>
    (...values: unknown[]) =>
      void sent.push([name, ...values]);
  const captureBar: Bridge = {
    onView: (handler) => {
      showView = handler;
    },
    onLook: () => {},
    onLineResult: (handler) => {
      tellResult = handler;
    },
    addLine: send('line'),
    command: send('command'),
    fix: send('fix'),
    drag: send('drag'),
    height: () => {},
  };
  // Must come before the import, because the page reads `captureBar` from `window` while its
  // module loads and does not start without it.
  Object.assign(window, { captureBar });
  await import('./captureBarPage');
  showView(shown);
});

const field = () => document.getElementById('line') as HTMLInputElement;
/**
 * Cancelable, as real key events are, so that `preventDefault` takes effect. `held` adds modifier
 * keys.
 */
const press = (target: EventTarget, key: string, held: KeyboardEventInit = {}) =>
  target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...held }));
/**
 * The pointer id is added by hand, because `MouseEvent` has none and the drag code compares it.
 * `screenY` stays 0, so the tests move only horizontally.
 */
const point = (type: string, target: Element, screenX: number) =>
  target.dispatchEvent(Object.assign(new MouseEvent(type, { bubbles: true, screenX }), { pointerId: 1 }));

function write(text: string): void {
  field().value = text;
  press(field(), 'Enter');
}

test('a line that could not be added to the note returns to the text field only when the field is empty', () => {
  // The line is sent as "First line", because runs of white space become one space and the ends
  // are trimmed.
  write('  First \t line ');
  field().value = 'Half a thought';
  // The field is in use, so the failed line waits. Enter then sends "Half a thought", which
  // empties the field and lets the waiting line in.
  tellResult({ ok: false, text: 'First line' });
  expect(field().value).toBe('Half a thought');
  press(field(), 'Enter');
  expect(field().value).toBe('First line');
  // A success puts nothing back, and the line in the field must not be overwritten.
  tellResult({ ok: true, text: 'Half a thought' });
  expect([field().value, sent]).toEqual([
    'First line',
    [
      ['line', 'First line'],
      ['line', 'Half a thought'],
    ],
  ]);
});

test('the text in the field is added to the note before the meeting is stopped', () => {
  field().value = 'Last word';
  // Dispatched on the body, so the shortcut has to work without focus in the field. Stopping sends
  // the line first, then the command.
  press(document.body, 'Enter', { ctrlKey: true });
  press(document.body, 'P', { ctrlKey: true, shiftKey: true });
  // With Alt held as well, the combination is no shortcut, so `sent` gets no fourth entry.
  press(document.body, 'Enter', { ctrlKey: true, altKey: true });
  expect(sent).toEqual([
    ['line', 'Last word'],
    ['command', 'stop'],
    ['command', 'pause-toggle'],
  ]);
});

test('when the meeting ends while the user is typing, the unfinished line is sent to the note only once', () => {
  field().value = 'Half a th';
  // Only the change from false to true sends the line. The second view with `isOver` true must not
  // send again.
  for (const isOver of [false, true, true]) showView({ ...shown, isOver });
  expect([sent, field().value]).toEqual([[['line', 'Half a th']], '']);
  // The failed line returns to the field after the end. Another view must leave it there for the
  // user, or it would be sent and returned in a loop.
  tellResult({ ok: false, text: 'Half a th' });
  showView({ ...shown, isOver: true });
  expect([sent.length, field().value]).toEqual([1, 'Half a th']);
});

test('the buttons next to a countdown are not replaced every second, because a click could be lost', () => {
  const question = { title: 'Ended?', detail: 'Zoom closed.', countdown: '0:59' };
  showView({ ...shown, question });
  const keep = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Keep');
  // Only the countdown differs, so its text is updated in place and the button found before must
  // still be in the document.
  showView({ ...shown, question: { ...question, countdown: '0:58' } });
  expect([keep?.isConnected, document.getElementById('countdown')?.textContent]).toEqual([true, '0:58']);
  keep?.click();
  expect(sent).toEqual([['command', 'keep-recording']]);
  // The microphone level of 0.25 is drawn as its square root, 0.5.
  expect(document.getElementById('mic')?.style.getPropertyValue('--level')).toBe('0.5');
});

test('the text field keeps the focus when the user clicks "Pause" while typing', () => {
  const pause = document.getElementById('pause') as HTMLElement;
  /** True when a click would move the keyboard focus to the element. */
  const takesKeys = (target: HTMLElement) =>
    target.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  expect(takesKeys(pause)).toBe(true);
  field().focus();
  expect([takesKeys(pause), takesKeys(field())]).toEqual([false, true]);
});

test('a click on the bar opens the note, and dragging the bar moves it', () => {
  const time = document.getElementById('time') as HTMLElement;
  // Moves 3 pixels, less than the 4 that start a drag, so it counts as a click and opens the note.
  for (const [type, x] of [
    ['pointerdown', 10],
    ['pointermove', 13],
    ['pointerup', 13],
  ] as const)
    point(type, time, x);
  // Moves 20 pixels, which starts a drag. Distances are measured from the press at 10, not from
  // the previous event, so the end reports 30.
  for (const [type, x] of [
    ['pointerdown', 10],
    ['pointermove', 30],
    ['pointerup', 40],
  ] as const)
    point(type, time, x);
  // A press in the text field is neither a click on the bar nor a drag, so nothing more is sent.
  point('pointerdown', field(), 10);
  point('pointerup', field(), 10);
  expect(sent).toEqual([
    ['command', 'open-note'],
    ['drag', 'start', 0, 0],
    ['drag', 'move', 20, 0],
    ['drag', 'end', 30, 0],
  ]);
});
