import type { Middleware, StoreEnhancer } from '@reduxjs/toolkit';

/**
 * Notifies the store's subscribers only once about all changes that a thunk makes before it ends or reaches an `await`.
 * This saves time, because every notification checks all rendered components.
 */
export function batchStoreUpdates(): { middleware: Middleware; enhancer: StoreEnhancer } {
  const listeners = new Set<() => void>();
  let running = 0;
  let isDue = false;
  const tell = () => {
    isDue = running > 0;
    if (!isDue) for (const listener of [...listeners]) listener();
  };
  return {
    middleware: () => (next) => (action) => {
      if (typeof action !== 'function') return next(action);
      running += 1;
      try {
        return next(action);
      } finally {
        running -= 1;
        if (isDue) tell();
      }
    },
    enhancer: (createStore) => (reducer, initialState) => {
      const store = createStore(reducer, initialState);
      store.subscribe(tell);
      const subscribe = (listener: () => void) => {
        listeners.add(listener);
        return () => void listeners.delete(listener);
      };
      return { ...store, subscribe };
    },
  };
}
