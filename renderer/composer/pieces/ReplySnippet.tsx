import type { Message, RepliedMessage } from '../../server/chatAdapters/records';

export interface ReplySnippetProps {
  repliedMsg: RepliedMessage | Message | null;
  variant?: 'sendbar' | 'message';
  onClose?: () => void;
  onClick?: () => void;
}

/** The message that is answered, above the composer's input and above the answer. */
export function ReplySnippet(_props: ReplySnippetProps) {
  return null;
}
