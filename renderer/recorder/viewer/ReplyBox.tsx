import { Button } from '@mantine/core';
import { useRef, useState } from 'react';
import { useRestoreFocus } from '../../composer/focus/useRestoreFocus';
import { useUnfinishedEntry } from '../../composer/unsent/useUnfinishedEntry';
import controls from '../../foundation/controls/controls.module.css';
import { translator } from '../../foundation/text/translator';
import { CommentField } from './CommentField';
import { unfinishedComments } from './unfinishedComments';
import styles from './viewer.module.css';

interface ReplyBoxProps {
  /** Key of the unfinished reply in `unfinishedComments`. */
  place: string;
  /** True when the comment was deleted. The reply field is then shown only while it contains an unfinished reply. */
  isStray?: boolean;
  isPosting: boolean;
  /** Resolves with true when the reply was posted. */
  onPost: (body: string) => Promise<boolean>;
}

/** The reply field below a comment. Each comment keeps its own unfinished reply. */
export function ReplyBox({ place, isStray = false, isPosting, onPost }: ReplyBoxProps) {
  const [begun, write, { show, forget }] = useUnfinishedEntry(unfinishedComments, place);
  const text = begun ?? '';
  const [isOpened, setOpened] = useState(false);
  const isShown = isOpened || text !== '';
  const opener = useRef<HTMLButtonElement>(null);
  useRestoreFocus(isShown, () => opener.current);
  if (!isShown && isStray) return null;
  if (!isShown) {
    return (
      <button ref={opener} type="button" className={`${controls.link} ${styles.reply}`} onClick={() => setOpened(true)}>
        {translator.__('recorder_reply')}
      </button>
    );
  }
  const send = async () => {
    const body = text.trim();
    if (!body || isPosting || !(await onPost(body))) return;
    forget(text);
    setOpened(false);
    // Empties the field, but keeps text that the user has written during the request.
    show((now) => (now === text ? null : now));
  };
  return (
    <>
      {isStray && <p className={styles.none}>{translator.__('recorder_comment_gone')}</p>}
      <div className={styles.replyBox}>
        <CommentField
          placeholder="recorder_reply_placeholder"
          autoFocus={isOpened}
          minRows={1}
          maxRows={6}
          value={text}
          onChange={(next) => {
            setOpened(true);
            write(next);
          }}
          onSend={() => void send()}
        />
        <Button size="xs" disabled={isPosting} onClick={() => void send()}>
          {translator.__('recorder_reply')}
        </Button>
      </div>
    </>
  );
}
