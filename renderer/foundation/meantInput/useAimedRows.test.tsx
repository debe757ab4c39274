// @vitest-environment jsdom
import { act, useRef } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { useAimedRows } from './useAimedRows';

const HEIGHT = 50;
const opened: string[] = [];

function List({ names, order, more = false }: { names: readonly string[]; order: string; more?: boolean }) {
  const list = useRef<HTMLUListElement>(null);
  // Records a row that is no longer drawn when its place is clicked. Its text can still be read
  // after React has removed it.
  useAimedRows(list, order, (row) => opened.push(`${row.textContent} has gone`));
  return (
    <ul ref={list}>
      {names.map((name) => (
        <li key={name}>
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

/**
 * Shared by all tests and never reset, so the mocked clock only moves forward.
 */
let time = 10_000;
/** How far the list has moved as a whole. */
let shift = 0;

beforeEach(() => {
  shift = 0;
  opened.length = 0;
  // Reads `time` at each call, so a test can move the clock after the mock is in place.
  vi.spyOn(performance, 'now').mockImplementation(() => time);
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function box(this: HTMLElement) {
    // Jsdom has no layout, so the place among the siblings gives the position: the third row lies
    // at 100 to 150 while `shift` is 0.
    return new DOMRect(0, shift + [...(this.parentElement?.children ?? [])].indexOf(this) * HEIGHT, 100, HEIGHT);
  });
});

const painted = () => act(() => new Promise<void>((resolve) => requestAnimationFrame(() => setTimeout(resolve))));

/** Clicks the first row, at the top of the list. */
async function clickFirst(afterMs: number): Promise<void> {
  // Found once, so that both events reach the same button even if the first one leads to a new
  // render.
  const first = document.querySelector('li button');
  for (const type of ['pointerdown', 'click']) {
    const event = new MouseEvent(type, { clientX: 5, clientY: 5, detail: 1, bubbles: true, cancelable: true });
    // The mocked clock doesn't affect the time of an event, so it is set here. With -200, the
    // press comes before the rows have changed.
    Object.defineProperty(event, 'timeStamp', { value: time + afterMs });
    await act(async () => first?.dispatchEvent(event));
  }
}

test.each([
  ['the row that lay there before, while it has just moved', 300, ['b', 'a', 'c'], '', 'a'],
  ['also when the page hears late of the click', -200, ['b', 'a', 'c'], '', 'a'],
  ['what is there, once it can have been seen', 600, ['b', 'a', 'c'], '', 'b'],
  ['what the person has searched for', 300, ['b'], 'b', 'b'],
  ['nothing in place of a row that has gone', 300, ['b', 'c'], '', 'a has gone'],
])('a click opens %s', async (_what, afterMs, names, order, expected) => {
  const show = pageForTest();
  await show(<List names={['a', 'b', 'c']} order="" />);
  await painted();
  // Separates the change below from the first drawing, so that only the change is recent when the
  // click comes.
  time += 5000;
  await show(<List names={names} order={order} />);
  await painted();
  await clickFirst(afterMs);
  // Also fails if both the old and the new row were opened.
  expect(opened).toEqual([expected]);
});

test('a click opens what was searched for, not the button that lay there until then', async () => {
  const show = pageForTest();
  await show(<List names={[]} order="" more />);
  await painted();
  time += 5000;
  // The new row takes 0 to 50, where the "More" button lay, and moves that button to 50.
  await show(<List names={['a']} order="" more />);
  await painted();
  await clickFirst(300);
  expect(opened).toEqual(['a']);
});

test.each([
  ['the list lies elsewhere', () => {}],
  ['the person has just scrolled', () => document.querySelector('ul')?.dispatchEvent(new Event('scroll'))],
])('a click opens the row that it falls on when %s', async (_when, happen) => {
  await pageForTest()(<List names={['a', 'b', 'c']} order="" />);
  // The list is first drawn one row higher, so "b" lies at 0 to 50, where the click falls later.
  shift = -HEIGHT;
  await painted();
  time += 5000;
  shift = 0;
  happen();
  await clickFirst(0);
  expect(opened).toEqual(['a']);
});
