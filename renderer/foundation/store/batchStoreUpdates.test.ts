/*
 * Runs `batchStoreUpdates` in a real store whose state is a counter, and records the count at each
 * notification.
 */
import { configureStore, type ThunkDispatch, type UnknownAction } from '@reduxjs/toolkit';
import { expect, it } from 'vitest';
import { batchStoreUpdates } from './batchStoreUpdates';

it('notifies subscribers once about a thunk’s changes before an await, and once about those after it', async () => {
  const { middleware, enhancer } = batchStoreUpdates();
  const store = configureStore({
    reducer: (count = 0, { type }) => (type === 'add' ? count + 1 : count),
    // The middleware must come before the thunk middleware, which would otherwise call the
    // functions before they could be counted.
    middleware: (defaults) => defaults().prepend(middleware),
    // The toolkit's own batching is off, so that only the enhancer under test decides when
    // subscribers are told.
    enhancers: (defaults) => defaults({ autoBatch: false }).concat(enhancer),
  });
  const dispatch = store.dispatch as ThunkDispatch<number, undefined, UnknownAction>;
  const told: number[] = [];
  const stop = store.subscribe(() => told.push(store.getState()));

  store.dispatch({ type: 'add' });
  const run = dispatch(async () => {
    dispatch({ type: 'add' });
    dispatch(() => dispatch({ type: 'add' }));
    await null;
    dispatch({ type: 'add' });
  });
  expect(told).toEqual([1, 3]);
  await run;
  const fail = () => {
    dispatch({ type: 'add' });
    throw new Error('stopped');
  };
  expect(() => dispatch(fail)).toThrow('stopped');
  stop();
  store.dispatch({ type: 'add' });
  // The add after the await gives 4. The thunk that throws still reports its change, 5. The last
  // add comes after `stop`.
  expect(told).toEqual([1, 3, 4, 5]);
});
