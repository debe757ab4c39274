// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { addUsers } from '../../people/addUpdatePeopleData';
import { tarnisRealtimeSliceActions as realtime } from '../../realtime/state/tarnisRealtimeSlice';
import type { Person } from '../../server/chatAdapters/records';
import { aChat } from '../../server/chatAdapters/testRecords';
import { TypingNamesLine } from './TypingNamesLine';

const { dispatch } = store;
/**
 * Without a name in the event, the line has to fall back to the people store, where the setup
 * below puts Ben as user 3.
 */
const types = (userId: number, name?: string) => dispatch(realtime.typingChanged({ roomId: 5, userId, name }));
const askAi = (stage?: string) => dispatch(realtime.aiTypingChanged({ roomId: 5, userId: 99, typing: true, stage }));

// User 7 is the signed-in one and must not be listed. Cleo starts before Ben in two cases, yet Ben
// is named, because ID 3 comes before 4; the rest are only counted.
test.each<[string, () => unknown, string]>([
  ['nobody, if it is only the user', () => types(7, 'Ann'), ''],
  ['one other user', () => types(3), 'Ben is typing…'],
  ['two other users, sorted by ID', () => [types(4, 'Cleo'), types(3)], 'Ben and 1 another user typing…'],
  ['three other users', () => [types(4, 'Cleo'), types(3), types(8, 'Dan')], 'Ben and 2 other users typing…'],
  ['Ask AI, which is reading a file', () => askAi('reading_attachment'), 'Ask AI is reading an attachment…'],
  ['Ask AI and one other user', () => [types(3), askAi()], 'Ask AI and 1 another user typing…'],
])('shows who is typing: %s', async (_name, prepare, words) => {
  // The cases share one store, so users typing in an earlier case must not be counted in the next.
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ currentUserId: 7 }));
  dispatch(addChats({ G5: aChat() }));
  dispatch(addUsers({ 3: { id: 3, name: 'Ben' } as Person }));
  dispatch(navigationSliceActions.selectChat('G5'));
  prepare();
  await pageForTest()(<TypingNamesLine />);
  const line = document.querySelector('[data-testid="typing-names"]');
  // With nobody to name, the component renders nothing and the text becomes ''. The no-break space
  // between name and words is replaced so that the expected strings can use a plain one.
  expect((line?.textContent ?? '').replace('\u00a0', ' ')).toBe(words);
});
