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
 * The bundles that lower layers call without importing them. Each owner adds its own type to this record by
 * declaration merging, so that a reader of the slot gets the real signatures.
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

/** Boot-time singletons. Producers register while their module loads; consumers ask inside the function that needs one. */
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
