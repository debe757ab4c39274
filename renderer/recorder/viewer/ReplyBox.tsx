import { Button, Textarea } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import { LONGEST_COMMENT } from './CommentComposer';
import { sendOnEnter } from './sendOnEnter';
import styles from './viewer.module.css';

interface ReplyBoxProps {
  value: string;
  isPosting: boolean;
  onChange: (text: string) => void;
  onSend: () => void;
}

export function ReplyBox({ value, isPosting, onChange, onSend }: ReplyBoxProps) {
  const placeholder = translator.__('recorder_reply_placeholder');
  return (
    <div className={styles.replyBox}>
      <Textarea
        autoFocus
        autosize
        minRows={1}
        maxRows={6}
        maxLength={LONGEST_COMMENT}
        dir="auto"
        aria-label={placeholder}
        placeholder={placeholder}
        value={value}
        onChange={({ currentTarget }) => onChange(currentTarget.value)}
        onKeyDown={sendOnEnter(onSend)}
      />
      <Button size="xs" disabled={isPosting} onClick={onSend}>
        {translator.__('recorder_reply')}
      </Button>
    </div>
  );
}
