/*
 * Connects the general `WritingHelp` to a thread. It picks the message to answer from the loaded
 * ones, describes it in a `context` object, and passes that on with the current draft.
 */
import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import { selectCurrentUserId } from '../auth/authSelectors';
import { WritingHelp } from '../composer/toolbar/WritingHelp';
import type { ThreadMessage } from '../server/chatAdapters/records';
import { replyDraftKey } from './threadsSelectors';
import type { ThreadPanel } from './threadsSlice';

/** HTML ID of the element in which the AI's suggestions for a reply appear. */
export const THREAD_ASSIST_PREVIEW = 'thread-composer-ai-preview';

/**
 * A message without a server ID or with nothing but whitespace doesn't qualify. User IDs are
 * compared as strings, because the current one can be a number or a string: 7 and '7' are the same
 * person.
 */
const isAnswerable = (message: ThreadMessage, currentUserId: number | string): boolean =>
  Boolean(message.serverId && message.message.trim()) &&
  String(message.userId) !== String(currentUserId) &&
  !message.isAiAuthor &&
  !message.isSystemMsg &&
  !message.bodyMasked;

/** Returns the message for which the AI suggests a reply: the newest one from another person. */
function messageToAnswer({ root, replies }: ThreadPanel, currentUserId: number | string) {
  const messages = root ? [root, ...replies] : replies;
  // Searches from the end, so the first message of the thread is chosen only if no loaded reply
  // qualifies.
  return messages.findLast((message) => isAnswerable(message, currentUserId)) ?? null;
}

interface ThreadWritingHelpProps {
  panel: ThreadPanel;
  writtenHtml: string;
  isDisabled: boolean;
  onReplaceDraft: (html: string) => void;
}

export function ThreadWritingHelp({ panel, writtenHtml, isDisabled, onReplaceDraft }: ThreadWritingHelpProps) {
  const { roomId, rootServerId } = panel;
  const target = messageToAnswer(panel, useSelector(selectCurrentUserId))?.serverId;
  // Memoized so that typing, which changes `writtenHtml`, doesn't create a new `context` object on
  // each render. It is null when there is no message to answer.
  const context = useMemo(() => {
    if (!target) return null;
    return { scope: 'thread' as const, room_id: roomId, target_message_id: target, thread_root_id: rootServerId };
  }, [roomId, rootServerId, target]);
  return (
    <WritingHelp
      context={context}
      editorKey={`thread:${replyDraftKey(panel)}`}
      draftHtml={writtenHtml}
      onReplaceDraft={onReplaceDraft}
      previewHostId={THREAD_ASSIST_PREVIEW}
      disabled={isDisabled}
    />
  );
}
