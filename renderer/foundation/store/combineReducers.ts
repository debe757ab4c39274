import type { Action, Reducer, StateFromReducersMapObject } from '@reduxjs/toolkit';

/**
 * Combines reducers, each with its own part of the state. Redux's own function would create the initial state three
 * times, because it tests all reducers first.
 */
export function combineReducers<Reducers extends Record<string, Reducer>>(
  reducers: Reducers,
): Reducer<StateFromReducersMapObject<Reducers>, Action> {
  type State = StateFromReducersMapObject<Reducers>;
  const parts = Object.entries(reducers) as [keyof State, Reducer][];
  return (state = {} as State, action) => {
    let changed: State | undefined;
    for (const [name, reduce] of parts) {
      const part = reduce(state[name], action);
      if (part === state[name]) continue;
      changed ??= { ...state };
      changed[name] = part;
    }
    return changed ?? state;
  };
}
