// @vitest-environment jsdom
import { act, useState } from 'react';
import { expect, it } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { SearchField } from './SearchField';

function Search() {
  const [text, setText] = useState('tents');
  return <SearchField value={text} placeholder="Search" onChange={setText} onClear={() => setText('')} />;
}

it('the user can type another search right after a click on the X', async () => {
  await pageForTest()(<Search />);
  await act(async () => document.querySelector('button')?.click());
  expect(document.querySelector('button')).toBeNull();
  expect(document.activeElement).toBe(document.querySelector('input'));
});

it('a click on the icon focuses the field', async () => {
  await pageForTest()(<Search />);
  await act(async () => document.querySelector('svg')?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true })));
  expect(document.activeElement).toBe(document.querySelector('input'));
});
