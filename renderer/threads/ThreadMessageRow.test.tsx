// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { addChats } from '../chats/lifecycle/chatUpdates';
import { Conf } from '../foundation/config/Conf';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import { openEditMessageModal } from '../modals/editMessageModal';
import type { Message } from '../server/chatAdapters/records';
import { aChat, aMessage } from '../server/chatAdapters/testRecords';
import { ThreadMessageRow } from './ThreadMessageRow';

/**
 * Renders one row by itself in chat G5 and room 5. Each call makes its own page, so a test can
 * call it twice with different fields.
 */
const show = (fields: Partial<Message>) =>
  pageForTest()(
    <ThreadMessageRow message={aMessage(fields) as never} chatId="G5" roomId={5} onRequestDelete={() => {}} />,
  );

beforeEach(() => {
  // Copies the default settings into a plain object. Setting them before each test also undoes the
  // change that the reactions test makes.
  const conf = { ...new Conf() };
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true, conf }));
  store.dispatch(addChats({ G5: aChat() }));
});

it('shows the translation of a message instead of its text, until the user asks for the original', async () => {
  // Leaves out translationVisible, which has to count as visible. Only an explicit false, as in
  // the second half, brings back the original text.
  const message = { message: 'Schau', translatedText: 'Look' };
  await show(message);
  expect(document.body.textContent).toMatch(/LookShow original$/);
  expect(document.body.textContent).not.toMatch(/Schau|can't be shown/);
  await show({ ...message, translationVisible: false });
  expect(document.body.textContent).toMatch(/SchauShow translation$/);
});

it('shows the translation of a forwarded message instead of its text, above the attached files', async () => {
  await show({
    message: 'Schau',
    translatedText: 'Look',
    attachment: { id: 3, name: 'plan.pdf', contentType: 'application/pdf' },
    forwardedFrom: { author: { name: 'Wei' }, note: 'Schau', quotedText: 'Der Plan', attachmentCount: 1 } as never,
  });
  // The pattern also checks the order: translation first, then its toggle, then the file name.
  expect(document.body.textContent).toMatch(/LookShow original.*plan\.pdf/);
  // Neither the forwarder's note nor the quoted text may appear beside the translation.
  expect(document.body.textContent).not.toMatch(/Schau|Der Plan/);
});

it('keeps showing the text of a reply in the thread while the user edits that reply in the conversation', async () => {
  const message = aMessage({ userId: 7, message: 'The plan' });
  // User 7 is the one signed in, so this is the user's own message.
  await show(message);
  // Starts inline editing in the conversation after the row was drawn. The row must ignore that
  // state, or its text would vanish.
  await act(async () => void store.dispatch(openEditMessageModal({ ...message, mentionTags: {}, inline: true })));
  expect(document.body.textContent).toContain('The plan');
});

it('hides the reactions to a reply if the company has turned off reactions', async () => {
  // Being threadOnly with a server ID makes the thread responsible for showing the reactions. One
  // user in user_ids gives the count in '🎉1'.
  const reply = { threadOnly: true, serverId: 5, reactions: [{ key: '🎉', user_ids: [8] }] };
  await show(reply as Partial<Message>);
  expect(document.body.textContent).toContain('🎉1');
  const conf = { ...new Conf(), EnableReaction: false };
  // The row stays mounted, so the changed setting by itself must remove the reaction.
  await act(async () => void store.dispatch(authSliceActions.setCredentials({ conf })));
  expect(document.body.textContent).not.toContain('🎉');
});
