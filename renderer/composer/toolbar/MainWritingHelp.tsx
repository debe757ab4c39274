/*
 * Connects the open chat to the writing help and the private nudge. Both components take the chat
 * as a prop but read the draft from the store, so they follow the same text. A reply in progress
 * adds the message being answered as context.
 */
import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import type { RootState } from '../../foundation/store/store';
import type { ComposerChat } from '../mapSendBarState';
import { PrivateNudge, WritingHelp } from './WritingHelp';

/** ID of the element in which the writing help shows its suggestions. */
export const MAIN_ASSIST_PREVIEW = 'main-composer-ai-preview';

/** Returns the draft of the open chat, as it was when the user last paused typing. */
const selectDraft = ({ sendBar }: RootState): string => sendBar.localMessageBody;

interface MainWritingHelpProps {
  chat: ComposerChat;
  disabled: boolean;
  onReplaceDraft: (html: string) => void;
}

export const MainWritingHelp = withErrorHandler(function OpenChatWritingHelp(props: MainWritingHelpProps) {
  const { chat, ...rest } = props;
  const { id, teamId, replyMessageBody: reply } = chat;
  const draftHtml = useSelector(selectDraft);
  const target = reply?.serverId;
  // Keeps the same object while the room and the answered message stay the same, so a change of
  // the draft alone doesn't pass on a new context. Null if there is no reply or an ID is missing.
  const context = useMemo(
    () => (teamId && target ? { scope: 'room' as const, room_id: teamId, target_message_id: target } : null),
    [teamId, target],
  );
  return (
    <WritingHelp
      {...rest}
      context={context}
      editorKey={`main:${id}`}
      draftHtml={draftHtml}
      previewHostId={MAIN_ASSIST_PREVIEW}
    />
  );
});

interface MainPrivateNudgeProps {
  chat: ComposerChat;
  onAskedPrivately: () => void;
}

export const MainPrivateNudge = withErrorHandler(function OpenChatNudge(props: MainPrivateNudgeProps) {
  const { chat, onAskedPrivately } = props;
  const draftHtml = useSelector(selectDraft);
  // Nobody else reads a note to self, so there is nothing to ask privately.
  if (chat.isNoteToSelf) return null;
  return <PrivateNudge draftHtml={draftHtml} roomId={chat.teamId} onAskedPrivately={onAskedPrivately} />;
});
