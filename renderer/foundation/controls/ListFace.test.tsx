// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { store } from '../store/store';
import { pageForTest } from '../testing/pageForTest';
import { ListFace } from './ListFace';

it('reads a list again once an outage is over, and no list that has rows to come', async () => {
  const draw = pageForTest();
  const retry = vi.fn();
  const setOnline = (isOnline: boolean) =>
    act(async () => void store.dispatch(navigationSliceActions.setOnlineStatus(isOnline)));
  // The outage begins before the list is drawn, so the failed list is mounted offline and must
  // wait with its retry.
  await setOnline(false);
  await draw(<ListFace state="failed" onRetry={retry} />);
  expect(retry).not.toHaveBeenCalled();
  await setOnline(true);
  expect(retry).toHaveBeenCalledTimes(1);
  // Passes the same `retry` in the state `loading`. It is only used after a failure, so a second
  // outage must leave the count at 1.
  await draw(<ListFace state="loading" onRetry={retry} />);
  await setOnline(false);
  await setOnline(true);
  expect(retry).toHaveBeenCalledTimes(1);
});

it('gives the focus back to the search field once it is tried again', async () => {
  const draw = pageForTest();
  // The input keeps its place in both variants, so React keeps the element, and `field` can be
  // compared at the end.
  const show = (hasFailed: boolean) =>
    draw(
      <>
        <input />
        {hasFailed ? <ListFace state="failed" onRetry={() => {}} /> : <ListFace state="loading" />}
      </>,
    );
  await show(false);
  const field = document.querySelector('input');
  field?.focus();
  await show(true);
  // Takes the focus from the search field, as pressing the button would.
  document.querySelector('button')?.focus();
  // Removes the focused button. Without the return of the focus, the browser would leave it on
  // `body`.
  await show(false);
  expect(document.activeElement).toBe(field);
});
