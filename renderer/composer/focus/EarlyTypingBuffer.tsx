import { VisuallyHidden } from '@mantine/core';
import { useLayoutEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectCurrentUserId } from '../../auth/authSelectors';
import { canPostIn } from '../../conversation/panel/chatPosting';
import { isInMenu } from '../../foundation/controls/isInMenu';
import { isInDialog } from '../../foundation/dialogs/useIsTopDialog';
import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { updateChatDraft } from '../drafts/updateChatDraft';

function selectCanWrite(state: RootState): boolean {
  const { chats, navigation, teamData, peopleData, auth } = state;
  const chat = chats.byId.get(navigation.selectedChatId);
  const team = chat?.isGroupChat ? teamData.teamById.get(chat.teamId) : null;
  const person = peopleData.peopleById.get(selectCurrentUserId(state));
  return Boolean(chat && canPostIn({ chat, team, person }, auth.conf.AllowPrivateChats));
}

/**
 * Updates the draft when the user types before the composer has loaded. Only the end of the draft is replaced, because
 * an earlier draft may have been restored in front of the typed text.
 */
const writeEnd = (chatId: string, before: string, end: string) =>
  updateChatDraft(
    chatId,
    (draft) => (draft.endsWith(before) ? draft.slice(0, draft.length - before.length) : draft) + end,
  );

/**
 * Accepts text that the user types while the composer is still loading. It is appended to the chat's draft, which the
 * composer then shows.
 */
export function EarlyTypingBuffer() {
  const dispatch = useDispatch<AppDispatch>();
  const chatId = useSelector(({ navigation }: RootState) => navigation.selectedChatId);
  const canWrite = useSelector(selectCanWrite);
  const box = useRef<HTMLTextAreaElement>(null);
  const written = useRef('');

  // biome-ignore lint/correctness/useExhaustiveDependencies: starts again for each chat
  useLayoutEffect(() => {
    written.current = '';
    if (!isInMenu() && !isInDialog()) box.current?.focus();
  }, [chatId, canWrite]);

  const write = (text: string) => {
    const html = escapeHtmlText(text).replace(/\n/g, '<br>');
    dispatch(writeEnd(chatId, written.current, html));
    written.current = html;
  };
  if (!canWrite) return null;
  return (
    <VisuallyHidden>
      <textarea
        key={chatId}
        ref={box}
        data-draft={chatId}
        aria-label={translator.__('type_message_here')}
        onChange={({ target }) => write(target.value)}
      />
    </VisuallyHidden>
  );
}
