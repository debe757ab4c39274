// @vitest-environment jsdom
import { act, type ComponentProps, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { firstUnselected } from '../../foundation/searching/firstUnselected';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { isEmailEntry } from './isEmailEntry';
import { PeopleChipsInput } from './PeopleChipsInput';
import { PeoplePicker } from './PeoplePicker';
import { PeoplePickerList } from './PeoplePickerList';
import { SeveralNamesHint } from './SeveralNamesHint';
import { namesIn } from './severalNames';
import { sortByNameMatch } from './sortByNameMatch';
import { useDebouncedQuery } from './useDebouncedQuery';

const input = () => document.querySelector('input') as HTMLInputElement;
const rows = () => [...document.querySelectorAll<HTMLElement>('[data-arrow-row]')];
/**
 * The default target is looked up on each call, so it is the field that is on the page now. The
 * event has to bubble, because React listens at the root of the page and not at the field.
 */
const press = (key: string, on: Element = input()) =>
  act(async () => on.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })));

async function type(text: string): Promise<void> {
  await act(async () => {
    // React remembers the last value set on the element itself and ignores an input event that
    // brings no change. The setter of the prototype bypasses this memory, so that the event below
    // counts as typing.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input(), text);
    input().dispatchEvent(new Event('input', { bubbles: true }));
  });
}

/**
 * Shows `query` and not what was typed, so text that the hook refuses disappears from the field
 * again.
 */
function SearchedField({ search }: { search: (text: string) => void }) {
  const { query, setQuery } = useDebouncedQuery(search);
  return <input value={query} onChange={({ currentTarget }) => setQuery(currentTarget.value)} />;
}

type InputProps = ComponentProps<typeof PeopleChipsInput>;

/**
 * Holds the text, because the input only displays the `query` it is given. Without this state,
 * typed text would not stay in the field for the next key.
 */
function AddressField(props: Pick<InputProps, 'chips' | 'onEmail' | 'onRemove'>) {
  const [query, setQuery] = useState('');
  return <PeopleChipsInput {...props} query={query} onQuery={setQuery} onClear={() => setQuery('')} />;
}

test.each([
  ['ann@acme.example', true],
  [' ann.lee-x@mail.acme.example ', true],
  ['ann@acme', false],
  ['ann@acme.e', false],
  ['ann lee@acme.example', false],
  ['ann..lee@acme.example', false],
])('"%s" is an email address: %s', (text, expected) => {
  expect(isEmailEntry(text)).toBe(expected);
});

// Pieces without two adjacent letters are dropped, so "a & b" gives 0 names. "and" only separates
// as a whole word in any case: "AND" splits the first text, while "Sandy Anderson" stays one name.
test.each([
  ['Ann, Bob AND 田中 由紀', 3],
  ['Ann\nBob; Cy + Di & Ed', 5],
  ['Ann', 1],
  ['a & b', 0],
  ['Sandy Anderson', 1],
])('counts the names in "%s"', (text, count) => {
  expect(namesIn(text)).toHaveLength(count);
});

test('first lists names that start with the search text, then names in which a later word starts with it', () => {
  // "Hannah" contains the text only inside a word, so she comes after "Annan", but still before
  // "Diego", who doesn't match at all.
  const people = ['Hannah Berg', 'Lee Annan', 'Diego', 'Anneke'].map((name) => ({ name }));
  expect(sortByNameMatch(people, ' ANN ').map(({ name }) => name)).toEqual([
    'Anneke',
    'Lee Annan',
    'Hannah Berg',
    'Diego',
  ]);
});

test('for an email address, Enter selects its owner, and not somebody whose address ends with it', () => {
  const people = ['elena@acme.example', 'lena@acme.example'].map((email) => ({ name: 'A', email }));
  const [first] = sortByNameMatch(people, 'lena@acme.example');
  expect(first).toBe(people[1]);
  // The owner counts as already chosen here. The result must then be nobody, because falling
  // through to the next person would add Elena by mistake.
  expect(firstUnselected(people, 'lena@acme.example', (person) => person === first)).toBeUndefined();
});

test('for an email address, Enter also selects its owner if the server sent only names, as in the calendar', () => {
  // Without addresses, only the part before the @ can be compared with the names. "Johann Meier"
  // also contains "ann" and "Meier" and stands first, so the order has to change for this test to
  // pass.
  const people = [{ name: 'Johann Meier' }, { name: 'Ann Meier' }];
  expect(sortByNameMatch(people, 'ann.meier@acme.example')[0]).toBe(people[1]);
});

test('searches after a pause in typing, and accepts no "#" at the end of the text, because the server can’t search for it', async () => {
  vi.useFakeTimers();
  const search = vi.fn();
  await pageForTest()(<SearchedField search={search} />);
  // The fake clock stands still, so no search starts between these texts. "an #" is refused, and
  // each accepted text replaces the search that was waiting.
  for (const text of ['a', 'an', 'an #', 'ann ']) await type(text);
  expect(input().value).toBe('ann ');
  await type('ann#');
  expect(input().value).toBe('ann ');
  // Equals the delay in `useDebouncedQuery`. Only the search for "ann " is left by then, and it is
  // sent without the space: one call with "ann".
  await act(async () => vi.advanceTimersByTime(300));
  expect(search.mock.calls).toEqual([['ann']]);
  vi.useRealTimers();
});

test('adds an email address on Enter, and removes the last person on Backspace in an empty field', async () => {
  const [onEmail, onRemove] = [vi.fn(), vi.fn()];
  const chips = [1, 2].map((key) => ({ key, name: `P${key}` }));
  await pageForTest()(<AddressField chips={chips} onEmail={onEmail} onRemove={onRemove} />);
  // The field is still empty, so this removes the last chip, whose key is 2.
  await press('Backspace');
  await type('ann');
  // "ann" is no email address, so Enter adds nothing. The text stays in the field, and therefore
  // the next Backspace must not remove a person.
  await press('Enter');
  await press('Backspace');
  // The space at the end must neither prevent the address from being accepted nor reach `onEmail`.
  await type('ann@acme.example ');
  await press('Enter');
  expect(onRemove.mock.calls).toEqual([[2]]);
  expect(onEmail.mock.calls).toEqual([['ann@acme.example']]);
});

test.each([
  // Depending on the program, the rows end with a carriage return, a line feed or both.
  [
    'separates the names of a spreadsheet’s column',
    'Fischer, Lena\r\nOkafor, Amara\rHale, Robin\r',
    'Fischer, Lena; Okafor, Amara; Hale, Robin',
  ],
  ['searches for the address of a person copied from an email', 'Lena Fischer <lena@acme.com>', 'lena@acme.com'],
])('when the user pastes people, %s', async (_, copied, pasted) => {
  // jsdom has no `execCommand`, so the test supplies one that reports success.
  document.execCommand = vi.fn(() => true);
  await pageForTest()(<AddressField chips={[]} onRemove={vi.fn()} />);
  const clipboardData = { getData: () => copied };
  // A plain event with its own `clipboardData` stands for a real paste. It must be cancelable, or
  // `defaultPrevented` would stay false whatever the field does.
  const paste = Object.assign(new Event('paste', { bubbles: true, cancelable: true }), { clipboardData });
  await act(async () => input().dispatchEvent(paste));
  expect(document.execCommand).toHaveBeenCalledWith('insertText', false, pasted);
  // Otherwise the browser would insert the original text in addition to the converted one.
  expect(paste.defaultPrevented).toBe(true);
});

test('"Find all" looks up a pasted column line by line, so that its heading doesn’t hide the names', async () => {
  const onFindAll = vi.fn();
  // Only semicolons separate the rows here. The commas belong to the names, so "Fischer, Lena"
  // must stay on one line.
  await pageForTest()(<SeveralNamesHint text="Name; Fischer, Lena; Okafor, Amara" onFindAll={onFindAll} />);
  await act(async () => document.querySelector('button')?.click());
  expect(onFindAll).toHaveBeenCalledWith('Name\nFischer, Lena\nOkafor, Amara');
});

test('keeps the scroll position when a person is removed, so that the user can remove the next one', async () => {
  await pageForTest()(<AddressField chips={[{ key: 1, name: 'Ann' }]} onRemove={vi.fn()} />);
  // Focusing an element normally scrolls it into view, which would move the list of chips under
  // the pointer. Hence the check of the option and not only of the focus.
  const focus = vi.spyOn(input(), 'focus');
  await act(async () => document.querySelector('button')?.click());
  expect(focus).toHaveBeenCalledWith({ preventScroll: true });
});

test('after a click on a chosen person, the user can type the next name', async () => {
  await pageForTest()(<AddressField chips={[{ key: 1, name: 'Ann' }]} onRemove={vi.fn()} />);
  await act(async () => document.querySelector<HTMLElement>('[data-testid="person-chip"]')?.click());
  expect(document.activeElement).toBe(input());
});

test('reaches one row of the list with Tab, and the other rows with the arrow keys', async () => {
  const onPick = vi.fn();
  const people = ['Ann', 'Bob', 'Cy'].map((name) => ({ key: name, value: name, name }));
  await pageForTest()(<PeoplePickerList rows={people} onPick={onPick} />);
  const [first, second, last] = rows() as [HTMLElement, HTMLElement, HTMLElement];
  first.focus();
  await press('ArrowDown', first);
  expect(document.activeElement).toBe(second);
  await press('End', second);
  // The last row has no successor: the focus stays there and doesn't wrap around to the first row.
  await press('ArrowDown', last);
  expect(document.activeElement).toBe(last);
  // Only the row that had the focus last can be reached with Tab, so the user returns to where
  // they were.
  expect(rows().map(({ tabIndex }) => tabIndex)).toEqual([-1, -1, 0]);
  await act(async () => last.click());
  expect(onPick).toHaveBeenCalledWith('Cy');
});

test('on Enter, adds the first search result that is not chosen yet, but only after the search has finished', async () => {
  // jsdom doesn't implement `scrollIntoView`, so an empty function takes its place.
  Element.prototype.scrollIntoView = () => {};
  const onAdd = vi.fn();
  // The type `never` fits any property type, so these short records need not be complete people.
  const [ann, abe] = ['Ann', 'Abe'].map((name, id) => ({ id: id + 1, name, avatarUrl: '' })) as [never, never];
  const picker = { id: 'p', selected: [ann], query: 'a', results: [ann, abe], error: null, onQuery() {}, onAdd };
  const draw = pageForTest();
  await draw(<PeoplePicker {...picker} searching />);
  await press('Enter');
  expect(onAdd).not.toHaveBeenCalled();
  // No second Enter follows. The one pressed during the search has to be remembered until this
  // render, and it then skips Ann, who is already selected, and adds Abe.
  await draw(<PeoplePicker {...picker} searching={false} />);
  expect(onAdd.mock.calls).toEqual([[abe]]);
});

test('Backspace in the empty field also removes the last person when a channel is created', async () => {
  const [ann, bob] = ['Ann', 'Bob'].map((name, id) => ({ id: id + 1, name, avatarUrl: '' })) as [never, never];
  const onRemove = vi.fn();
  const picker = { id: 'p', results: [], searching: false, error: null, onQuery() {}, onAdd() {}, onRemove };
  await pageForTest()(<PeoplePicker {...picker} selected={[ann, bob]} query="" />);
  await press('Backspace');
  // `PeoplePicker` passes on the whole person, whereas `PeopleChipsInput` passes only the key of
  // the chip.
  expect(onRemove.mock.calls).toEqual([[bob]]);
});
