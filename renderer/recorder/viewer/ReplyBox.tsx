import { Button } from '@mantine/core';
import { useState } from 'react';
import { translator } from '../../foundation/text/translator';
import { CommentField } from './CommentField';
import styles from './viewer.module.css';

interface ReplyBoxProps {
  isPosting: boolean;
  /** Answers whether the reply was taken. */
  onPost: (body: string) => Promise<boolean>;
}

/** Opens beneath a comment, which keeps what is written there, whatever is written to the others. */
export function ReplyBox({ isPosting, onPost }: ReplyBoxProps) {
  const [text, setText] = useState<string | null>(null);
  if (text === null) {
    return (
      <button type="button" className={styles.reply} onClick={() => setText('')}>
        {translator.__('recorder_reply')}
      </button>
    );
  }
  const send = async () => {
    const body = text.trim();
    if (!body || isPosting || !(await onPost(body))) return;
    // Somebody may have written on meanwhile.
    setText((now) => (now === text ? null : now));
  };
  return (
    <div className={styles.replyBox}>
      <CommentField
        placeholder="recorder_reply_placeholder"
        autoFocus
        minRows={1}
        maxRows={6}
        value={text}
        onChange={setText}
        onSend={() => void send()}
      />
      <Button size="xs" disabled={isPosting} onClick={() => void send()}>
        {translator.__('recorder_reply')}
      </Button>
    </div>
  );
}
