import type { store as pageStore } from './store/store';

export class LateBoundNotReadyError extends Error {
  override readonly name = 'LateBoundNotReadyError';
  constructor(slot: string) {
    super(
      `[lateBound] '${slot}' was read before its producer registered. This is a boot-order bug — the producer module must be loaded before any consumer dispatches.`,
    );
  }
}

/**
 * The modules in `lateBound`. Each module adds its own type here by declaration merging, so that lower layers can use
 * the module without importing it.
 */
export interface LateBoundSlots {
  Store: typeof pageStore;
}

function slot<Name extends keyof LateBoundSlots>(name: Name) {
  let held: LateBoundSlots[Name] | null = null;
  return {
    set(value: LateBoundSlots[Name] | null): void {
      held = value;
    },
    get(): LateBoundSlots[Name] {
      if (!held) throw new LateBoundNotReadyError(name);
      return held;
    },
  };
}

const store = slot('Store');
const authService = slot('AuthService');
const authActions = slot('AuthActions');
const tarnisRealtimeActions = slot('TarnisRealtimeActions');
const navigationActions = slot('NavigationActions');
const chatsActions = slot('ChatsActions');
const aiNotepadActions = slot('AiNotepadActions');

/**
 * Lets lower layers use modules that they can't import. Call the getters only inside functions: while the files are
 * still loading, a module may not be registered yet.
 */
export const lateBound = {
  setStore: store.set,
  getStore: store.get,
  setAuthService: authService.set,
  getAuthService: authService.get,
  setAuthActions: authActions.set,
  getAuthActions: authActions.get,
  setTarnisRealtimeActions: tarnisRealtimeActions.set,
  getTarnisRealtimeActions: tarnisRealtimeActions.get,
  setNavigationActions: navigationActions.set,
  getNavigationActions: navigationActions.get,
  setChatsActions: chatsActions.set,
  getChatsActions: chatsActions.get,
  setAiNotepadActions: aiNotepadActions.set,
};
