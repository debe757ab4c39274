// @vitest-environment jsdom
import { act } from 'react';
import { flushSync } from 'react-dom';
import { beforeAll, beforeEach, expect, it, test, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { guardInput } from './guardInput';
import { moveRows } from './movedRows';
import { recordAutomaticMove } from './pointerActivity';
import { useStableRows } from './useStableRows';

guardInput();

/**
 * Height of a row in the faked layout. Row "b" at index 1 covers y from 50 up to, but not
 * including, 100.
 */
const HEIGHT = 50;
const opened: string[] = [];
/**
 * Tells the hook that no visible row changes its place. "abc" followed by "abcd" passes, so "d"
 * appears at once, whereas "bac" already fails at index 0 and has to wait.
 */
const startsWith = (shown: readonly string[], latest: readonly string[]) =>
  shown.every((name, at) => name === latest[at]);

function List({ names, search = '', more = false }: { names: readonly string[]; search?: string; more?: boolean }) {
  const rows = useStableRows({
    // Creates a new array for each render, as some lists do.
    latest: [...names],
    isStill: startsWith,
    choice: search,
    openGone: (row) => opened.push(`${row.textContent} has gone`),
  });
  return (
    <ul data-moving-rows="">
      {rows.map((name) => (
        <li key={name}>
          <input type="checkbox" />
          <button type="button" onClick={() => opened.push(name)}>
            {name}
          </button>
        </li>
      ))}
      {more && (
        <button type="button" data-search-row="" onClick={() => opened.push('more')}>
          More
        </button>
      )}
    </ul>
  );
}

const shown = () => [...document.querySelectorAll('li')].map(({ textContent }) => textContent).join('');
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
let x = 0;

/** Sends a pointer event, by default to the first row. */
async function point(type: string, target = document.querySelector('li button')): Promise<void> {
  // Each movement needs a new position, because `recordPointer` ignores a `pointermove` with
  // unchanged coordinates. With `clientY` 5, the pointer stays within the first row.
  x += type === 'pointermove' ? 1 : 0;
  const event = new MouseEvent(type, { clientX: x, clientY: 5, detail: 1, bubbles: true, cancelable: true });
  // The guard compares event times with `performance.now()`, so the event must carry the time of
  // the fake clock.
  Object.defineProperty(event, 'timeStamp', { value: performance.now() });
  await act(async () => target?.dispatchEvent(event));
}

async function click(target?: Element | null): Promise<void> {
  // Without a target, each of the three events looks up the first row again, so a click hits
  // whatever is on top at that moment.
  for (const type of ['pointerdown', 'pointerup', 'click']) await point(type, target ?? undefined);
}

beforeAll(() => {
  // The fake clock is installed only once. `guardInput` remembers times from earlier tests, so the clock must not go
  // back.
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'performance', 'requestAnimationFrame', 'cancelAnimationFrame'],
  });
});

let show: ReturnType<typeof pageForTest>;

beforeEach(async () => {
  document.body.innerHTML = '<button id="menu">Pin</button>';
  x = 0;
  opened.length = 0;
  // Cancels the effect of a click in the previous test, after which rows would move without
  // waiting.
  recordAutomaticMove();
  // Stacks the rows by their current order in the document. Anything else, such as the list
  // itself, has index -1, which becomes 0, so it starts at the top and is 500 high. Dialog and
  // list therefore overlap.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function box(this: HTMLElement) {
    const rows = [...document.querySelectorAll('li')];
    return new DOMRect(
      0,
      Math.max(rows.indexOf(this as HTMLLIElement), 0) * HEIGHT,
      100,
      this.matches('li') ? HEIGHT : 500,
    );
  });
  show = pageForTest();
  await show(<List names={['a', 'b', 'c']} />);
  // Longer than all the delays involved, so each test starts with a resting pointer and without
  // old row positions that still count.
  await pass(5000);
});

it('does not move rows until the pointer has rested for half a second', async () => {
  await point('pointermove');
  await show(<List names={['b', 'a', 'c']} />);
  for (let step = 0; step < 10; step += 1) {
    await pass(300);
    await point('pointermove');
  }
  // The pauses of 300 ms never reach the 500 ms of rest. After the last movement, 400 ms are still
  // too few, but 550 ms also leave time for the frame in which the pointer is checked.
  await pass(400);
  expect(shown()).toBe('abc');
  await pass(150);
  expect(shown()).toBe('bac');
});

it('does not move rows for half a second after the mouse button is pressed', async () => {
  await point('pointerdown');
  await show(<List names={['b', 'a', 'c']} />);
  await pass(400);
  expect(shown()).toBe('abc');
  // Releasing the button must not restart the wait: 550 ms after the press, the rows move.
  for (const type of ['pointerup', 'click']) await point(type);
  await pass(150);
  expect([opened, shown()]).toEqual([['a'], 'bac']);
});

/**
 * "Pin" is outside the list, so clicking it counts as an action that can reorder rows. The button
 * that opens a row and the row's checkbox don't count.
 */
const clickMenu = () => click(document.getElementById('menu'));
const turn = () => show(<List names={['c', 'a', 'b']} />);

test.each([
  ['shows new rows at the end immediately', () => show(<List names={['a', 'b', 'c', 'd']} />), 'abcd'],
  ['shows search results immediately', () => show(<List names={['c']} search="c" />), 'c'],
  ['shows the result of a click immediately', () => clickMenu().then(turn), 'cab'],
  ['does not move rows after a click that only opens a row', () => click().then(turn), 'abc'],
  ['does not move rows after a row was selected', () => click(document.querySelector('li input')).then(turn), 'abc'],
  [
    'does not move rows for a message right after a click',
    () => clickMenu().then(recordAutomaticMove).then(turn),
    'abc',
  ],
])('while the pointer moves, a list %s', async (_what, change, expected) => {
  await point('pointermove');
  await change();
  expect(shown()).toBe(expected);
});

test.each([
  ['the row that was there before, if the user cannot have seen the move yet', 200, ['b', 'a', 'c'], 'a'],
  ['the row that is there now, if the user can have seen the move', 300, ['b', 'a', 'c'], 'b'],
  ['no other row if the one that was there before no longer exists', 200, ['b', 'c'], 'a has gone'],
])('after rows have moved, a click opens %s', async (_what, afterMs, names, expected) => {
  await show(<List names={names} />);
  // The pointer has rested for seconds, so the rows move in the next frame, within these 20 ms. A
  // click 200 ms later is still inside the 280 ms of `UNSEEN_MS`, one 300 ms later isn't.
  await pass(20);
  expect(shown()).toBe(names.join(''));
  await pass(afterMs);
  await click();
  expect(opened).toEqual([expected]);
});

it('until a busy page has displayed the new order of the rows, a click opens the row that was there before', async () => {
  // Makes each frame take 150 ms. The first click comes 300 ms after the move, which is more than
  // `UNSEEN_MS`, but still opens "a", because that time starts only at the delayed paint. By the
  // second click, it has run out.
  vi.spyOn(window, 'requestAnimationFrame').mockImplementation((draw) => Number(setTimeout(draw, 150)));
  await show(<List names={['b', 'a', 'c']} />);
  await pass(150);
  expect(shown()).toBe('bac');
  await pass(300);
  await click();
  await pass(200);
  await click();
  expect(opened).toEqual(['a', 'b']);
});

it('a click opens the new search result, not the button that was in this place before', async () => {
  await show(<List names={[]} search="d" more />);
  // `flushSync` makes React render before `change` returns. "More" isn't among the recorded rows
  // because of its `data-search-row`, so no earlier row is found at this place and the click goes
  // through to "d".
  await act(async () => moveRows(() => flushSync(() => void show(<List names={['d']} search="d" more />))));
  await click();
  expect(opened).toEqual(['d']);
});

it('a click in a dialog never opens a row behind it', async () => {
  document.body.insertAdjacentHTML('beforeend', '<p role="dialog" data-moving-rows><button id="front"></button></p>');
  // Changes nothing, but records the positions of both lists. Row "a" lies at the clicked point
  // too, and is skipped only because its list isn't in the same dialog as the clicked button.
  await act(async () => moveRows(() => {}));
  await click(document.querySelector('#front'));
  expect(opened).toEqual([]);
});
