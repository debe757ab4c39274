// @vitest-environment jsdom
import { act, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { DiscardChangesDialog } from '../controls/DiscardChangesDialog';
import { pageForTest } from '../testing/pageForTest';
import { showToast } from '../utils/showToast';
import { FoundCount } from './FoundCount';
import { firstUnselected } from './firstUnselected';
import { MatchList } from './MatchList';
import { nameRank } from './nameRank';
import { useBlockSubmit, useSubmitWhenAdded } from './submitWhenAdded';
import { useMatches } from './useMatches';
import { useTypedSearch } from './useTypedSearch';

// Mounts small components around the search hooks in a jsdom page, drives them with DOM events,
// and checks the DOM and spies. `Guests` joins the typed search, the match list and the waiting
// form, while `Form` and `Found` replace the search with plain props. Tests that depend on pauses
// or slow answers run on fake timers and restore the real ones as their last step. The mocked
// `showToast` shows no toast but records its calls, which the tests read as the warnings given to
// the user.
vi.mock('../utils/showToast');

const people = ['Ann Lee', 'Anders Berg', 'Anna Ray', 'Andrea Silva', 'Bob Stone'];
const input = () => document.querySelector('input') as HTMLInputElement;
/**
 * The marked row is found through the ID that the field names in `aria-activedescendant`, because
 * the focus stays in the field. Undefined when no match is marked.
 */
const marked = () => document.getElementById(input().getAttribute('aria-activedescendant') ?? '')?.textContent;

/**
 * Each key gets its own `act`, so React has rendered the effect of one key before the next one
 * arrives. A dispatched `keydown` inserts no text, so letters go through `type`.
 */
async function press(...keys: string[]): Promise<void> {
  for (const key of keys) {
    await act(async () =>
      input().dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })),
    );
  }
}

async function type(text: string): Promise<void> {
  await act(async () => {
    // React keeps track of the value through a property on the element itself. Assigning
    // `input().value` would update that record too, and React would then ignore the event as no
    // change. The setter of the prototype avoids this.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input(), text);
    input().dispatchEvent(new Event('input', { bubbles: true }));
  });
}

// For "weiss", the folded name is "jonas weiss": the text is found at index 6 and begins the
// second word, so the rank is 1. A leading "#" is dropped on both sides, so "#product" ranks 0.
// "dubos" lacks a letter in the middle and isn't matched loosely.
test.each([
  ['chloe', 'Chloé Dubois', 0],
  ['weiss', 'Jonas Weiß', 1],
  ['Weiß', 'JONAS WEISS', 1],
  ['sorensen', 'Freja Sørensen', 1],
  ['lukasz', 'Łukasz Nowak', 0],
  ['احمد', 'أحمد علي', 0],
  ['product launch', '#product-launch', 0],
  ['#product', '#product-launch', 0],
  ['dubos', 'Chloé Dubois', null],
])('ranks "%s" for the name "%s" regardless of accents, capitals and dashes: %s', (typed, name, rank) => {
  expect(nameRank(name, typed)).toBe(rank);
});

// "lena" finds Lena (rank 0, selected) and Elena (rank 2). The selected one is better, so Enter
// selects nobody. For "an", Anna and Andrea both rank 0, and a tie doesn't hold Andrea back. For
// "popescu", only Elena is found.
test.each([
  ['lena', undefined],
  ['an', 'Andrea Silva'],
  ['popescu', 'Elena Popescu'],
])('with Lena and Anna selected, Enter selects this person for "%s": %s', (typed, expected) => {
  const found = ['Anna Ray', 'Lena Fischer', 'Andrea Silva', 'Elena Popescu', 'Milan Ek'].flatMap((name) =>
    nameRank(name, typed) === null ? [] : [{ name }],
  );
  const isSelected = ({ name }: { name: string }) => ['Anna Ray', 'Lena Fischer'].includes(name);
  expect(firstUnselected(found, typed, isSelected)?.name).toBe(expected);
});

interface GuestsProps {
  search: (text: string) => Promise<string[]>;
  onTake: (name: string) => void;
  onSend?: (names: string[]) => void;
}

/** A search field for guests. Selected guests are removed from the list. */
function Guests({ search, onTake, onSend }: GuestsProps) {
  const [taken, setTaken] = useState<string[]>([]);
  const { query, found, isSearching, setQuery } = useTypedSearch<string[]>({ waitMs: 250, search, none: [] });
  const take = (name: string) => {
    setTaken([...taken, name]);
    onTake(name);
  };
  // Filters at render time instead of changing `found`, so a later search that returns a taken
  // guest again still doesn't list them.
  const matches = found.filter((name) => !taken.includes(name));
  const { send, leftOutProps } = useSubmitWhenAdded(() => onSend?.(taken), query);
  // `hasChosen` is true when the filter removed somebody. This tells a search that finds only
  // taken guests from one that finds nobody: with Ann Lee taken, "Ann Lee" gives one found name
  // but no matches.
  const { text, onText, fieldProps, listProps } = useMatches({
    query,
    onQuery: setQuery,
    isSearching,
    hasChosen: matches.length < found.length,
    matches: matches.map((name) => ({ key: name, name, take: () => take(name) })),
  });
  return (
    <>
      <input value={text} onChange={({ currentTarget }) => onText(currentTarget.value)} {...fieldProps} />
      <button type="button" onClick={send} />
      <DiscardChangesDialog {...leftOutProps} />
      <MatchList {...listProps} label="Guests" />
    </>
  );
}

test('searches for the address of a person who was copied from an email', async () => {
  // jsdom has no `execCommand`, so a stub takes its place. Returning true reports a successful
  // insertion, upon which `pasteAddress` cancels the normal paste.
  document.execCommand = vi.fn(() => true);
  await pageForTest()(<Guests search={async () => []} onTake={vi.fn()} />);
  const clipboardData = { getData: () => 'Ann Lee <ann@acme.com>' };
  // React reads `clipboardData` from the native event, so a plain event with this property added
  // is enough.
  const paste = Object.assign(new Event('paste', { bubbles: true, cancelable: true }), { clipboardData });
  await act(async () => input().dispatchEvent(paste));
  expect(document.execCommand).toHaveBeenCalledWith('insertText', false, 'ann@acme.com');
});

test('Enter selects the first match or the one marked with the arrow keys, but none if the marked match has disappeared', async () => {
  vi.useFakeTimers();
  const onTake = vi.fn();
  const search = async (text: string) => people.filter((name) => name.toLowerCase().includes(text));
  await pageForTest()(<Guests search={search} onTake={onTake} />);
  await type('an');
  await act(async () => vi.advanceTimersByTimeAsync(250));
  expect(marked()).toBe('Ann Lee');
  // Two steps down from Ann Lee mark Anna Ray. Taking her removes her row, and the mark returns to
  // the first match.
  await press('ArrowDown', 'ArrowDown', 'Enter');
  expect(marked()).toBe('Ann Lee');
  // Up from the first match wraps round to the last of the three that remain.
  await press('ArrowUp');
  expect(marked()).toBe('Andrea Silva');
  await type('ann');
  await act(async () => vi.advanceTimersByTimeAsync(250));
  await press('Enter');
  expect(onTake.mock.calls).toEqual([['Anna Ray'], ['Ann Lee']]);
  await type('b');
  await act(async () => vi.advanceTimersByTimeAsync(250));
  await type('an');
  // The list still shows the results for "b", so this marks Bob Stone. He isn't among the results
  // for "an", and the mark must not jump to another person, whom Enter would then select.
  await press('ArrowDown');
  await act(async () => vi.advanceTimersByTimeAsync(250));
  expect(marked()).toBeUndefined();
  await press('Enter', 'ArrowDown', 'Enter');
  expect(onTake.mock.calls.slice(2)).toEqual([['Anders Berg']]);
  vi.useRealTimers();
});

test('before a form is sent, adds the names confirmed with Enter, and asks whether to leave out a name that is not confirmed', async () => {
  vi.useFakeTimers();
  const [onTake, onSend] = [vi.fn(), vi.fn()];
  const search = async (text: string) => {
    await new Promise((resolve) => setTimeout(resolve, 2000));
    return people.filter((name) => name.toLowerCase().includes(text.toLowerCase()));
  };
  await pageForTest()(<Guests search={search} onTake={onTake} onSend={onSend} />);
  const send = () => act(async () => document.querySelector('button')?.click());
  const wait = () => act(async () => vi.advanceTimersByTimeAsync(2500));
  // All three names are confirmed before the first answer arrives, so they have to queue. The
  // second Enter must neither add a name twice nor send the form.
  for (const name of ['Bob', 'Anders', 'Silva']) {
    await type(name);
    await press('Enter', 'Enter');
  }
  await type('An');
  await send();
  expect([input().value, onTake.mock.calls, onSend.mock.calls]).toEqual(['An', [], []]);
  // One round for each queued name: 2500 ms cover the typing pause of 250 ms and the answer after
  // 2000 ms.
  for (let round = 0; round < 3; round += 1) await wait();
  const names = ['Bob Stone', 'Anders Berg', 'Andrea Silva'];
  expect([input().value, onTake.mock.calls.flat(), onSend.mock.calls]).toEqual(['An', names, []]);
  const question = document.querySelector('[role="dialog"]');
  expect(question?.textContent).toContain('Leave out An?Not added: An');
  const [, leaveOut] = question?.querySelectorAll<HTMLElement>('button:not([aria-label])') ?? [];
  await act(async () => leaveOut?.click());
  // The names were added after the click on the button, so the form must read `taken` when it is
  // sent, not when sending was requested.
  expect(onSend.mock.calls).toEqual([[names]]);

  await type('Zoe');
  await press('Enter');
  await type('Ray');
  // Sending stores the current number of misses. The failed search for "Zoe" then raises it, so
  // the numbers differ: the form isn't sent, and there is no question about "Ray" either.
  await send();
  await wait();
  const told = vi.mocked(showToast).mock.calls;
  expect([input().value, told, onSend.mock.calls.length]).toEqual(['Ray', [['Not added: Zoe', 'warning']], 1]);
  // The user has typed no other name after "Zoe". So "Zoe" stays in the field, and there is no second toast.
  await wait();
  await type('Zoe');
  await press('Enter');
  await wait();
  expect([input().value, told.length]).toEqual(['Zoe', 1]);
  vi.useRealTimers();
});

function Form({ isSearching, isAsked, onSend }: { isSearching: boolean; isAsked: boolean; onSend: () => void }) {
  useBlockSubmit(isSearching);
  const { send } = useSubmitWhenAdded(onSend);
  return (
    <>
      <button type="button" onClick={send} />
      <DiscardChangesDialog isOpen={isAsked} title="Discard changes?" message="" onCancel={send} onDiscard={send} />
    </>
  );
}

test.each([
  ['is sent when the name is found', false, 1],
  ['is not sent if the user is asked "Discard changes?" meanwhile', true, 0],
])('a form that waits for a name %s', async (_case, isAsked, sent) => {
  const onSend = vi.fn();
  const draw = pageForTest();
  // The order matters: the form starts to wait, the question opens during the wait, and only then
  // does the search end. Opening the question cancels the wait, so the end of the search has
  // nothing left to send.
  await draw(<Form isSearching isAsked={false} onSend={onSend} />);
  await act(async () => document.querySelector('button')?.click());
  await draw(<Form isSearching isAsked={isAsked} onSend={onSend} />);
  await draw(<Form isSearching={false} isAsked={isAsked} onSend={onSend} />);
  expect(onSend).toHaveBeenCalledTimes(sent);
});

test('adds a name only once if it is typed twice, and selects a marked match even while a new search is running', async () => {
  vi.useFakeTimers();
  const onTake = vi.fn();
  const search = async (text: string) => {
    await new Promise((resolve) => setTimeout(resolve, 2000));
    return people.filter((name) => name.includes(text));
  };
  await pageForTest()(<Guests search={search} onTake={onTake} />);
  // `splice(0)` empties the record of the spy, so each call returns only the names taken since the
  // previous one.
  const taken = async () => {
    for (let round = 0; round < 3; round += 1) await act(async () => vi.advanceTimersByTimeAsync(2500));
    return onTake.mock.calls.splice(0).flat();
  };
  // Earlier tests may have left warnings in the record, but the empty list expected below concerns
  // this test alone.
  vi.mocked(showToast).mockClear();
  // The second "An" is already queued and isn't added again. "Ann Lee" finds only the guest whom
  // "An" has just added, which counts as found and gives no warning. Emptying the field withdraws
  // "Bob".
  for (const name of ['An', 'An', 'Ann Lee', 'Bob', '']) {
    await type(name);
    await press('Enter');
  }
  expect([await taken(), vi.mocked(showToast).mock.calls]).toEqual([['Ann Lee'], []]);
  await type('An');
  await taken();
  await type('And');
  // The list still shows Anders, Anna and Andrea for "An", so one step down marks Anna Ray. Enter
  // takes her although she doesn't match "And".
  await press('ArrowDown', 'Enter');
  expect(await taken()).toEqual(['Anna Ray']);
  vi.useRealTimers();
});

test('searches when the typing pauses, and only shows the results for the latest text', async () => {
  vi.useFakeTimers();
  // Keeps the resolver of each search by its text, so that the test can answer in any order. Here
  // "b" is answered before the older "an", whose late answer must not replace the list.
  const resolvers = new Map<string, (found: string[]) => void>();
  const search = (text: string) => new Promise<string[]>((resolve) => resolvers.set(text, resolve));
  await pageForTest()(<Guests search={search} onTake={() => {}} />);
  const options = () => [...document.querySelectorAll('[role="option"]')].map(({ textContent }) => textContent);
  for (const text of ['a', 'an']) await type(text);
  await act(async () => vi.advanceTimersByTimeAsync(250));
  await type('b');
  await act(async () => vi.advanceTimersByTimeAsync(250));
  expect([...resolvers.keys()]).toEqual(['an', 'b']);
  await act(async () => resolvers.get('b')?.(['Bob Stone']));
  await act(async () => resolvers.get('an')?.(['Ann Lee']));
  expect(options()).toEqual(['Bob Stone']);
  await type(' ');
  expect(options()).toEqual([]);
  vi.useRealTimers();
});

test('screen readers announce the number of results once, when the response has arrived and the typing pauses', async () => {
  vi.useFakeTimers();
  const draw = pageForTest();
  // Reads the status 600 ms and 1200 ms after drawing, on either side of the pause of 700 ms. A
  // changed count for the same search keeps the first announcement, so 70 after "50+" isn't read
  // out.
  const said = async (search: string, count: number | null, hasMore = false) => {
    await draw(<FoundCount search={search} count={count} hasMore={hasMore} />);
    await act(async () => vi.advanceTimersByTimeAsync(600));
    const early = document.querySelector('[role="status"]')?.textContent;
    await act(async () => vi.advanceTimersByTimeAsync(600));
    return [early, document.querySelector('[role="status"]')?.textContent];
  };
  expect(await said('a', null)).toEqual(['', '']);
  expect(await said('a', 50, true)).toEqual(['', '50+ results']);
  expect(await said('a', 70)).toEqual(['50+ results', '50+ results']);
  expect(await said('ab', 1)).toEqual(['', '1 result']);
  expect(await said('abc', 0)).toEqual(['', 'No matches']);
  expect(await said('', 9)).toEqual(['', '']);
  vi.useRealTimers();
});

function Found({ names, onTake }: { names: string[]; onTake: (name: string) => void }) {
  const matches = names.map((name) => ({ key: name, name, take: () => onTake(name) }));
  return <MatchList {...useMatches({ query: '', matches }).listProps} label="People" />;
}

test('a click selects the person whom the user saw, even if new results have just replaced the list', async () => {
  vi.useFakeTimers();
  const taken: string[] = [];
  const draw = pageForTest();
  const clickSecond = () =>
    act(async () => {
      // A `detail` of 0 would count as a click by a screen reader, which takes the row as it is
      // now.
      const click = new MouseEvent('click', { detail: 1, bubbles: true });
      // `useClickedMatch` compares this time with one based on `performance.now()`, so the event
      // needs the same clock.
      Object.defineProperty(click, 'timeStamp', { value: performance.now() });
      document.querySelectorAll('[role="option"]')[1]?.dispatchEvent(click);
    });
  const show = (...names: string[]) => draw(<Found names={names} onTake={(name) => taken.push(name)} />);
  await show('Bob Stone', 'Ann Lee');
  await show('Ann Lee', 'Anna Ray');
  // The second row was Ann Lee before the update and is Anna Ray now. Right after the change, the
  // click still means Ann Lee, and a second later it means Anna Ray.
  await clickSecond();
  await act(async () => vi.advanceTimersByTimeAsync(1000));
  await clickSecond();
  expect(taken).toEqual(['Ann Lee', 'Anna Ray']);
  vi.useRealTimers();
});

test('the search field keeps the focus while the user drags the scroll bar of the list', async () => {
  await pageForTest()(<Found names={people} onTake={() => {}} />);
  // A dispatched event moves no focus by itself, so the test checks that the default action is
  // prevented. Without `cancelable`, `defaultPrevented` would stay false.
  const press = new MouseEvent('mousedown', { bubbles: true, cancelable: true });
  document.querySelector('[role="listbox"]')?.dispatchEvent(press);
  expect(press.defaultPrevented).toBe(true);
});
