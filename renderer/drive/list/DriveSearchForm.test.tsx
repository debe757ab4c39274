// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { initialDriveState } from '../state/driveState';
import { testPanelModel } from '../testing/testPanelModel';
import { DriveSearchForm } from './DriveSearchForm';

// The form must tell an emptied field from one that still holds the query, so Enter is pressed
// once in each state.
it('ends the search when the user empties the field and presses Enter', async () => {
  const clearSearch = vi.fn(async () => {});
  const { location, ...state } = initialDriveState();
  const search = { ...state, location: { ...location, kind: 'search' as const, query: 'tent' } };
  await pageForTest()(<DriveSearchForm model={testPanelModel({ state: search, clearSearch })} />);
  const field = document.querySelector('input') as HTMLInputElement;
  const pressEnter = () =>
    act(async () => field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  await pressEnter();
  expect(clearSearch).not.toHaveBeenCalled();
  await act(async () => {
    // React remembers the value last set through the element's own property and ignores an input
    // event that brings no change. Calling the prototype's setter bypasses that record, so
    // `onChange` runs and the form's text becomes empty.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, '');
    field.dispatchEvent(new Event('input', { bubbles: true }));
  });
  await pressEnter();
  expect(clearSearch).toHaveBeenCalledOnce();
});
