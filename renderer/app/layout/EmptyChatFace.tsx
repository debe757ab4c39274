/*
 * Draws an icon, a heading and a hint from translated texts; it reads no store state and offers no
 * action, so it needs no store provider itself.
 */
import { MessagesSquare } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import styles from './EmptyFace.module.css';

/** Stands where a conversation will be. */
export function EmptyChatFace() {
  return (
    <div className={styles.face}>
      <Icon icon={MessagesSquare} size={56} strokeWidth={1.25} className={styles.glyph} />
      <h1>{translator.__('open_chat')}</h1>
      <p>{translator.__('messages_opened_chat_shown_here')}</p>
    </div>
  );
}
