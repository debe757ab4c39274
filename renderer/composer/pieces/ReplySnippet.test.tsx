// @vitest-environment jsdom
import { beforeEach, expect, it } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { peopleActionTypes } from '../../people/peopleDataSlice';
import { type QuotedRecord, ReplySnippet } from './ReplySnippet';

const gif = 'https://media.tenor.com/x/cat.gif';
const picture = { id: 3, name: 'tent.png', contentType: 'image/png', previewUrl: '/small/3' };

beforeEach(() => {
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  store.dispatch({ type: peopleActionTypes.PEOPLE_ADD_PEOPLE, user: { id: 8, name: 'Ana Lima' } });
});

it.each<[string, QuotedRecord, string]>([
  ['an own message', { userId: 7, message: 'Hi @[Ben](mention:9) &amp; all' }, 'YouHi @Ben & all'],
  ['somebody’s picture', { userId: 8, userName: 'Old name', message: '', attachment: picture }, 'Ana Limatent.png'],
  ['a GIF of somebody who has left', { userId: 99, userName: 'Eve', message: gif }, 'EveGIF'],
  ['a message that is gone', { userId: 8, message: 'Gone', isDeleted: true }, 'Original message deleted'],
])('quotes %s', async (_what, repliedMsg, expected) => {
  await pageForTest()(
    <main>
      <ReplySnippet repliedMsg={repliedMsg} variant="message" />
    </main>,
  );
  expect(document.querySelector('main')?.textContent).toBe(expected);
});
