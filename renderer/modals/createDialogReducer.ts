import type { Reducer } from '@reduxjs/toolkit';

/**
 * Creates the reducer and the action types of a dialog. `changes` maps each action type to a function that returns the
 * changed fields of the state.
 */
export function createDialogReducer<
  State extends object,
  Changes extends Record<string, (action: never, state: State) => Partial<State>>,
>(initialState: State, changes: Changes) {
  const types = Object.fromEntries(Object.keys(changes).map((type) => [type, type]));
  const reducer: Reducer<State> = (state = initialState, action) => {
    const change = Object.hasOwn(changes, action.type) ? changes[action.type] : undefined;
    return change ? { ...state, ...change(action as never, state) } : state;
  };
  return { reducer, types: types as { [Type in keyof Changes]: Type } };
}
