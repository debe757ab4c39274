// @vitest-environment jsdom
import { beforeEach, expect, it } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChat } from '../../chats/lifecycle/chatUpdates';
import { createMessageRecord } from '../../conversation/store/createMessageRecord';
import { addMessages } from '../../conversation/store/messageUpdates';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { peopleActionTypes } from '../../people/peopleDataSlice';
import { toForwardedFrom } from '../../server/chatAdapters/messageTags';
import { type QuotedRecord, ReplySnippet } from './ReplySnippet';

const gif = 'https://media.tenor.com/x/cat.gif';
const image = { id: 3, name: 'tent.png', contentType: 'image/png', previewUrl: '/small/3' };

/**
 * The text 'Sold out' exists only in this record of room 5 with server ID 4. The fourth case
 * quotes ID 4 without any text, so it passes only if the snippet finds this record in the store.
 */
const forwardedFrom = toForwardedFrom({ message_id: 2, room_id: 6, quoted_text: 'Sold out' });
const forwarded = { ...createMessageRecord({ id: '5_1_4', teamId: 5, serverId: 4 }), forwardedFrom };

beforeEach(() => {
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // This name differs from 'Old name' in the image case, which proves that the store wins over the
  // name sent with the quote.
  store.dispatch({ type: peopleActionTypes.PEOPLE_ADD_PEOPLE, user: { id: 8, name: 'Ana Lima' } });
  store.dispatch(addChat(5, { isGroupChat: true }));
  // The snippet takes the room from the selected chat, so without this it has no room in which to
  // look for the forwarded message.
  store.dispatch(navigationSliceActions.selectChat('G5'));
  store.dispatch(addMessages({ [forwarded.id]: forwarded }));
});

// The expected strings join author and words without a space, because textContent ignores the
// layout. User 7 becomes 'You', and user 99 isn't in the store, so 'Eve' from the quote is used.
it.each<[string, QuotedRecord, string]>([
  ["the user's own message", { userId: 7, message: '- **Hi** @[Ben](mention:9) &amp; all' }, 'YouHi @Ben & all'],
  [
    'an image, with the current name of its sender',
    { userId: 8, userName: 'Old name', message: '', attachment: image },
    'Ana Limatent.png',
  ],
  ['a GIF of a user who has left', { userId: 99, userName: 'Eve', message: gif }, 'EveGIF'],
  ['a forwarded message', { id: 4, userId: 8, message: '' }, 'Ana LimaSold out'],
  ['a deleted message', { userId: 8, message: 'Gone', isDeleted: true }, 'Original message deleted'],
])('shows %s as the quote in a reply', async (_what, repliedMsg, expected) => {
  await pageForTest()(
    <main>
      <ReplySnippet repliedMsg={repliedMsg} variant="message" />
    </main>,
  );
  expect(document.querySelector('main')?.textContent).toBe(expected);
});
