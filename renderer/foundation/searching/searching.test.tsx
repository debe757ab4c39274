// @vitest-environment jsdom
import { act, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { MatchList } from './MatchList';
import { useMatches } from './useMatches';
import { useTypedSearch } from './useTypedSearch';

const people = ['Ann Lee', 'Anders Berg', 'Anna Ray', 'Andrea Silva', 'Bob Stone'];
const input = () => document.querySelector('input') as HTMLInputElement;
const marked = () => document.getElementById(input().getAttribute('aria-activedescendant') ?? '')?.textContent;

async function press(...keys: string[]): Promise<void> {
  for (const key of keys) {
    await act(async () =>
      input().dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })),
    );
  }
}

async function type(text: string): Promise<void> {
  await act(async () => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input(), text);
    input().dispatchEvent(new Event('input', { bubbles: true }));
  });
}

interface GuestsProps {
  search: (text: string) => Promise<string[]>;
  onTake: (name: string) => void;
}

/** Finds guests, who are taken from the list once they are chosen. */
function Guests({ search, onTake }: GuestsProps) {
  const [taken, setTaken] = useState<string[]>([]);
  const { query, found, isSearching, setQuery } = useTypedSearch<string[]>({ waitMs: 250, search, none: [] });
  const take = (name: string) => {
    setTaken([...taken, name]);
    onTake(name);
  };
  const matches = found.filter((name) => !taken.includes(name));
  const { fieldProps, listProps } = useMatches({
    query,
    isSearching,
    matches: matches.map((name) => ({ key: name, name, take: () => take(name) })),
  });
  return (
    <>
      <input value={query} onChange={({ currentTarget }) => setQuery(currentTarget.value)} {...fieldProps} />
      <MatchList {...listProps} label="Guests" />
    </>
  );
}

test('Enter takes the match that the arrow keys have marked, at first the first, and none that has gone', async () => {
  vi.useFakeTimers();
  const onTake = vi.fn();
  const search = async (text: string) => people.filter((name) => name.toLowerCase().includes(text));
  await pageForTest()(<Guests search={search} onTake={onTake} />);
  await type('an');
  await press('Enter');
  expect(onTake).not.toHaveBeenCalled();
  await act(async () => vi.advanceTimersByTimeAsync(250));
  expect(marked()).toBe('Ann Lee');
  await press('ArrowDown', 'ArrowDown', 'Enter');
  expect(marked()).toBe('Ann Lee');
  await press('ArrowUp');
  expect(marked()).toBe('Andrea Silva');
  await type('ann');
  await act(async () => vi.advanceTimersByTimeAsync(250));
  await press('Enter');
  expect(onTake.mock.calls).toEqual([['Anna Ray'], ['Ann Lee']]);
  await type('b');
  await act(async () => vi.advanceTimersByTimeAsync(250));
  await type('an');
  await press('ArrowDown');
  await act(async () => vi.advanceTimersByTimeAsync(250));
  expect(marked()).toBeUndefined();
  await press('Enter', 'ArrowDown', 'Enter');
  expect(onTake.mock.calls.slice(2)).toEqual([['Anders Berg']]);
  vi.useRealTimers();
});

test('asks once the typing pauses, and heeds the answer to the newest text alone', async () => {
  vi.useFakeTimers();
  const answers = new Map<string, (found: string[]) => void>();
  const search = (text: string) => new Promise<string[]>((answer) => answers.set(text, answer));
  await pageForTest()(<Guests search={search} onTake={() => {}} />);
  const options = () => [...document.querySelectorAll('[role="option"]')].map(({ textContent }) => textContent);
  for (const text of ['a', 'an']) await type(text);
  await act(async () => vi.advanceTimersByTimeAsync(250));
  await type('b');
  await act(async () => vi.advanceTimersByTimeAsync(250));
  expect([...answers.keys()]).toEqual(['an', 'b']);
  await act(async () => answers.get('b')?.(['Bob Stone']));
  await act(async () => answers.get('an')?.(['Ann Lee']));
  expect(options()).toEqual(['Bob Stone']);
  await type(' ');
  expect(options()).toEqual([]);
  vi.useRealTimers();
});
