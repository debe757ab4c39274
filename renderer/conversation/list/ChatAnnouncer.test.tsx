// @vitest-environment jsdom
import { act } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { appendFailedMessage } from '../../composer/send/failedMessagesSlice';
import { KV } from '../../foundation/KV';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { announce } from '../../realtime/featureHooks';
import type { Message } from '../../server/chatAdapters/records';
import { aMessage } from '../../server/chatAdapters/testRecords';
import { addMessages } from '../store/messageUpdates';
import { ChatAnnouncer } from './ChatAnnouncer';

const said = () => document.querySelector('[role="status"]')?.textContent;
/**
 * Runs inside `act`, so that whatever the timers change is rendered before the next check.
 */
const pass = (time: number) => act(async () => void (await vi.advanceTimersByTimeAsync(time)));

async function arrive(chatId: string, ...texts: string[]): Promise<void> {
  await act(async () => {
    for (const [index, message] of texts.entries()) {
      // The index keeps the keys apart when one call contains the same text twice.
      const key = `${chatId} ${message} ${index}`;
      store.dispatch(addMessages({ [key]: aMessage({ id: key, userId: 2, userName: 'Lena', message }) }));
      // The message must be in the store first, because the event carries only its key.
      void store.dispatch(announce('messageArrived', { chatId, key }));
    }
  });
  await pass(1);
}

/**
 * Adds a new entry object each time. `ChatAnnouncer` compares entries by identity, so it takes
 * this one for a new failure.
 */
const fail = (id: string) => {
  const msgObj = aMessage({ id, userId: 1, message: 'Mine', isSendFailed: true }) as Message;
  store.dispatch(addMessages({ [id]: msgObj }));
  store.dispatch(appendFailedMessage({ chatId: 'open', msg: { msgObj, funcArgs: {} as never } }));
};

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  KV.isOnFocus = true;
  store.dispatch(authSliceActions.setCredentials({ currentUserId: 1 }));
  // This failure exists before the first rendering, so the tests expect no announcement of it.
  fail('old');
  await pageForTest()(<ChatAnnouncer chatId="open" />);
});
afterEach(() => {
  vi.useRealTimers();
});

it('announces new messages of the open chat to screen readers, or only their number if there are many', async () => {
  await arrive('other', 'Elsewhere');
  expect(said()).toBe('');
  await arrive('open', 'Hello');
  expect(said()).toMatch(/^Lena, .*Hello$/);
  // These four arrive before the pause after `Hello` is over, so they wait and are then announced
  // together as a number.
  await arrive('open', 'one', 'two', 'three', 'four');
  expect(said()).toMatch(/Hello$/);
  await pass(3000);
  expect(said()).toBe('4 new messages');
  await pass(3000);
  expect(said()).toBe('');
});

it('announces only the beginning of a long message', async () => {
  await arrive('open', 'word '.repeat(100));
  // Exactly 60 of the 100 words remain: 59 × 5 + 4 = 299 characters, followed by the ellipsis.
  expect(said()).toMatch(/, (word ){59}word…$/);
});

it('removes an announcement for screen readers after a pause, even if another window has the focus', async () => {
  await arrive('open', 'Hello');
  KV.isOnFocus = false;
  await pass(3000);
  expect(said()).toBe('');
});

it('announces a failed message only when the window has the focus again', async () => {
  KV.isOnFocus = false;
  await arrive('open', 'The desktop has told of this');
  await act(async () => fail('new'));
  await pass(5000);
  expect(said()).toBe('');
  KV.isOnFocus = true;
  // When the focus returns, the pattern admits only the user's own failed message. The one from
  // Lena is not announced belatedly.
  window.dispatchEvent(new Event('focus'));
  await pass(1);
  expect(said()).toMatch(/^You, .*Mine, Send Failed$/);
});
