/*
 * Connects the real store and Action Cable client to an in-memory server, so that tests can run
 * the assistant without a network. Requests go through a stubbed `fetch` and sockets through a
 * replaced adapter, both ending in the same tenant. The store is shared by all callers, so opening
 * a page first signs out whoever was left from before, then signs in Ann. Held requests are kept
 * in a list that `holdBack` fills and the stubbed `fetch` empties.
 */
import { adapters } from '@rails/actioncable';
import { vi } from 'vitest';
import { finishAnswer } from '../../tenant/askAi/answering';
import { assistanceOf } from '../../tenant/askAi/assistance';
import { MEMORY_HOST, MemoryTenant } from '../../tenant/testing/memoryTenant';
import { authSliceActions } from '../auth/authSlice';
import { bootstrapUnsupported } from '../bootstrap/desktopBootstrapSlice';
import { AppNav } from '../foundation/session/AppNav';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';

/** Signs in as Ann on a mock server that offers the assistant. Tests can delay single responses. */
export function openAskAiPage(delayMs = () => 1) {
  const tenant = new MemoryTenant({
    delayMs,
    rooms: [
      {
        kind: 'channel',
        name: 'launch',
        members: ['ann', 'ben'],
        messages: [
          { from: 'ben', ago: '3d', text: 'The posters are printed' },
          { from: 'ann', ago: '60h', text: 'The tent is sold out in Lyon' },
          { from: 'ben', ago: '50h', text: 'We open the doors at nine' },
        ],
      },
    ],
  });
  tenant.company.seed.apps.ask_ai = true;
  const held: { path: string; arrive: () => void; released: Promise<void> }[] = [];
  vi.stubGlobal('fetch', async (address: string, request: RequestInit) => {
    // The first hold whose path is contained in the address is taken out of the list, so it delays
    // one request only. Two holds for the same path delay two requests, in the order they were
    // added.
    const place = held.findIndex(({ path }) => address.includes(path));
    const [hold] = place < 0 ? [] : held.splice(place, 1);
    // The server handles the request before the wait, so its changes are already in place while
    // the response is held.
    const response = await tenant.fetch(address, request);
    hold?.arrive();
    await hold?.released;
    return response;
  });
  // Must not be an arrow function, because Action Cable calls it with `new`. The returned socket
  // then replaces the newly created object.
  const openCable = function openCable(address: string) {
    return tenant.openCable(address);
  };
  // Action Cable compares a socket's `readyState` with these constants to find out its state.
  adapters.WebSocket = Object.assign(openCable, { CONNECTING: 0, OPEN: 1, CLOSED: 3 }) as never;
  const signIn = (name: string) => {
    const person = [...tenant.company.people.values()].find((each) => each.name === name) as never as { id: number };
    const { access_token: sessionId } = tenant.company.sessions.open(person as never);
    store.dispatch(
      authSliceActions.setCredentials({ sessionId, currentUserId: person.id, isLoggedIn: true, domain: MEMORY_HOST }),
    );
    store.dispatch(bootstrapUnsupported());
    return sessionId;
  };
  const signOut = () => {
    endSession();
    store.dispatch({ type: 'navigation/resetStates' });
  };
  AppNav.Set('domain', MEMORY_HOST);
  signOut();
  return {
    tenant,
    signIn,
    signOut,
    token: signIn('Ann'),
    finishAnswers() {
      const { company } = tenant;
      for (const person of company.people.values())
        for (const conversation of assistanceOf(company, person).conversations.values())
          finishAnswer(company, conversation);
    },
    /**
     * Delays the response to the next request for `path`. `arrived` resolves when the server has received the request.
     * `release` sends the response.
     */
    holdBack(path: string) {
      // The promise callbacks below run immediately, so both placeholders are replaced before the
      // hold is added to the list.
      let arrive = () => {};
      let release = () => {};
      const arrived = new Promise<void>((resolve) => {
        arrive = resolve;
      });
      const released = new Promise<void>((resolve) => {
        release = resolve;
      });
      held.push({ path, arrive, released });
      return { arrived, release };
    },
  };
}
