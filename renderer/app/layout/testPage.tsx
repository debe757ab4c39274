import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { vi } from 'vitest';

type Listener = (event: { data: unknown }) => void;

/** The history worker on the page's own thread, with the messages copied as between two threads. */
class SameThreadWorker {
  private readonly receive = import('../../foundation/database/worker/chatHistoryWorker').then(
    () => window.onmessage as unknown as Listener,
  );
  private readonly database = import('../../foundation/database/worker/workerDb').then(({ workerDb }) => workerDb());
  private isAlive = true;

  addEventListener(_type: string, listener: Listener): void {
    const postMessage = (data: unknown) => this.isAlive && listener({ data: structuredClone(data) });
    Object.assign(globalThis, { postMessage });
  }
  postMessage(message: unknown): void {
    const data = structuredClone(message);
    this.receive.then((receive) => this.isAlive && receive({ data }));
  }
  terminate(): void {
    this.isAlive = false;
    // What a worker was about to write ends with it.
    this.database.then((database) => database.close());
  }
}

function Home({ useEffects }: { useEffects: () => void }) {
  useEffects();
  return null;
}

/**
 * Loads the page anew, as a start of the application does: with a store and a push connection of its own, and with the
 * local storage and database that the last page left. What the home page does beside drawing runs once it is shown.
 */
export async function loadPage() {
  vi.resetModules();
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true, Worker: SameThreadWorker });
  const { KV } = await import('../../foundation/KV');
  KV.api = undefined;
  await import('../lateBoundBundles');
  const { store } = await import('../../foundation/store/store');
  const { login } = await import('../../auth/actions/signIn');
  const { logout } = await import('../../auth/actions/signOut');
  const { TarnisRealtimeActions } = await import('../../realtime/TarnisRealtimeActions');
  const { tarnisPusher } = await import('../../realtime/pusher/tarnisPusher');
  const { endSession } = await import('../../foundation/session/sessionLife');
  const { refreshChats } = await import('../../chats/rooms/loadRoomList');
  const { selectChatId } = await import('../../navigation/selectChatId');
  const { showStoredChats } = await import('../../chats/lifecycle/cachedChats');
  const { useHomeEffects } = await import('./homeEffects');
  KV.api = { ipc: { send() {}, invoke: async () => null, on: () => () => {} } } as never;
  const { dispatch, getState } = store;
  const root = createRoot(document.createElement('div'));

  return {
    dispatch,
    getState,
    login,
    logout,
    refreshChats: () => dispatch(refreshChats()),
    open: (chatId: string) => dispatch(selectChatId(chatId)),
    pusher: tarnisPusher,
    /** Shows the home page; the store is then as it is at the first drawing. */
    showHome() {
      dispatch(showStoredChats());
      act(() =>
        root.render(
          <Provider store={store}>
            <Home useEffects={useHomeEffects} />
          </Provider>,
        ),
      );
    },
    async connect() {
      await vi.waitUntil(() => getState().auth.currentUserId, { timeout: 10_000 });
      await dispatch(TarnisRealtimeActions.bootstrap());
      await tarnisPusher.waitForConnected();
    },
    hideHome: () => act(() => root.render(null)),
    /** Ends the page without a sign-out. */
    close() {
      act(() => root.unmount());
      tarnisPusher.disconnect();
      endSession();
    },
  };
}

export type TestPage = Awaited<ReturnType<typeof loadPage>>;
