// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { addChats } from '../chats/lifecycle/chatUpdates';
import { Conf } from '../foundation/config/Conf';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import { aChat, aMessage } from '../server/chatAdapters/testRecords';
import { ThreadMessageRow } from './ThreadMessageRow';

it('shows a translation in place of what was passed on, beside its files', async () => {
  const conf = { ...new Conf() };
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true, conf }));
  store.dispatch(addChats({ G5: aChat() }));
  const message = aMessage({
    message: 'Schau',
    translatedText: 'Look',
    translationVisible: true,
    attachment: { id: 3, name: 'plan.pdf', contentType: 'application/pdf' },
    forwardedFrom: { author: { name: 'Wei' }, note: 'Schau', quotedText: 'Der Plan', attachmentCount: 1 } as never,
  });
  await pageForTest()(
    <ThreadMessageRow message={message as never} chatId="G5" roomId={5} onRequestDelete={() => {}} />,
  );
  expect(document.body.textContent).toMatch(/plan\.pdf.*Look/);
  expect(document.body.textContent).not.toMatch(/Schau|Der Plan/);
});
