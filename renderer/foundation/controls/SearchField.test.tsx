// @vitest-environment jsdom

import { MantineProvider, TextInput } from '@mantine/core';
import { act, useState } from 'react';
import { expect, it } from 'vitest';
import { pageForTest } from '../testing/pageForTest';
import { toolkitTheme } from '../theme/toolkitTheme';
import { SearchField } from './SearchField';

/**
 * Starts with a text, because the X is only drawn while the field has one. Keeps the value in
 * state, so that clearing really removes the button.
 */
function Search() {
  const [text, setText] = useState('tents');
  return <SearchField value={text} placeholder="Search" onChange={setText} onClear={() => setText('')} />;
}

it('the user can type another search right after a click on the X', async () => {
  await pageForTest()(<Search />);
  await act(async () => document.querySelector('button')?.click());
  // The clicked button is gone by now, so the focus must have moved to the input explicitly.
  expect(document.querySelector('button')).toBeNull();
  expect(document.activeElement).toBe(document.querySelector('input'));
});

it('a click on the icon focuses the field', async () => {
  await pageForTest()(<Search />);
  // Must bubble, because the handler is on the surrounding box. A dispatched event doesn't move
  // the focus by itself, so only the handler can have done it.
  await act(async () => document.querySelector('svg')?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true })));
  expect(document.activeElement).toBe(document.querySelector('input'));
});

it('a click on the icon of a TextInput reaches the text field', async () => {
  await pageForTest()(
    <MantineProvider env="test" theme={toolkitTheme}>
      <TextInput leftSection="#" />
    </MantineProvider>,
  );
  const wrapper = document.querySelector<HTMLElement>('.mantine-Input-wrapper');
  // jsdom has no layout to find the element under a pointer, so the test checks the style that
  // lets clicks pass through the icon.
  expect(wrapper?.style.getPropertyValue('--input-left-section-pointer-events')).toBe('none');
});
