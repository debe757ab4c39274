import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { vi } from 'vitest';

type Listener = (event: { data: unknown }) => void;

/**
 * Runs the chat history worker in the test's own thread. Messages are cloned, as they would be between real threads.
 */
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
    // Ending a real worker cancels its pending writes. Closing the database simulates this.
    this.database.then((database) => database.close());
  }
}

function Home({ useEffects }: { useEffects: () => void }) {
  useEffects();
  return null;
}

/**
 * Loads all modules again, like a restart of the app. The store and the push connection are new, but the local storage
 * and the database keep their data.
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
    /** Loads the stored chats into the store and runs the home page's effects, without its view. */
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
    /** Closes the page without signing out. */
    close() {
      act(() => root.unmount());
      tarnisPusher.disconnect();
      endSession();
    },
  };
}

export type TestPage = Awaited<ReturnType<typeof loadPage>>;
