import { Button } from '@mantine/core';
import { Check, MessageSquareShare, Reply } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { translator } from '../../foundation/text/translator';

interface AskAiVerbAnswerButtonsProps {
  canPost: boolean;
  inThread: boolean;
  /**
   * Name of the chat in which the answer would be posted. Empty when this chat is open. Without the name, users would
   * expect the answer in the open chat.
   */
  otherChat: string;
  posted: boolean;
  posting: boolean;
  onPost: () => void;
  canUseAsReply: boolean;
  /** True while the reply is being copied to the text field. */
  using: boolean;
  onUseAsReply: () => void;
}

export function AskAiVerbAnswerButtons(props: AskAiVerbAnswerButtonsProps) {
  const { canPost, inThread, otherChat, posted, posting, onPost, canUseAsReply, using, onUseAsReply } = props;
  const postLabel = translator.__(inThread ? 'ask_ai_post_to_thread' : 'ask_ai_post_to_conversation');
  const place = otherChat && ` (${otherChat})`;
  return (
    <>
      {canPost && (
        <Button
          size="xs"
          variant="default"
          leftSection={<Icon icon={posted ? Check : MessageSquareShare} size={14} />}
          disabled={posted || posting}
          onClick={onSingleClick(onPost)}
        >
          {posted ? translator.__('ask_ai_answer_posted') : `${postLabel}${place}`}
        </Button>
      )}
      {canUseAsReply && (
        <Button
          size="xs"
          variant="default"
          leftSection={<Icon icon={Reply} size={14} />}
          disabled={using}
          onClick={onSingleClick(onUseAsReply)}
        >
          {translator.__('ask_ai_use_as_reply')}
        </Button>
      )}
    </>
  );
}
