import type { KeyboardEvent, ReactNode } from 'react';
import styles from './ViewRow.module.css';

interface ViewRowProps {
  picture: ReactNode;
  /** Whose row it is, in bold. */
  name?: string;
  /** After the name and what it is about. */
  mark?: ReactNode;
  meta?: string;
  time?: string;
  children?: ReactNode;
  /** Of the whole row. */
  title?: string;
  isUnread?: boolean;
  /** Something is being done with it that takes it away. */
  isLeaving?: boolean;
  actions?: ReactNode;
  /** Names the row for its buttons. */
  id?: string;
  /** Without it there is nothing to open. */
  onOpen?: () => void;
}

/** One message, room or draft in a view: a click anywhere but on its buttons opens it. */
export function ViewRow(props: ViewRowProps) {
  const { picture, name, mark, meta, time, children, title, isUnread, isLeaving, actions, id, onOpen } = props;
  const openByKey = (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    onOpen?.();
  };
  // Not a button: it may hold the links of a message.
  const opener = onOpen && {
    role: 'button',
    tabIndex: 0,
    'data-view-row': true,
    onClick: onOpen,
    onKeyDown: openByKey,
  };
  return (
    <li
      className={`${styles.row} ${isUnread ? styles.unread : ''} ${isLeaving ? styles.leaving : ''}`}
      data-unread={isUnread || undefined}
    >
      <div id={id} className={styles.opener} title={title} {...opener}>
        <span className={styles.picture}>{picture}</span>
        <div className={styles.content}>
          <div className={styles.head}>
            {name && (
              <b dir="auto" title={name}>
                {name}
              </b>
            )}
            {meta && (
              <span className={styles.meta} dir="auto" title={meta}>
                {meta}
              </span>
            )}
            {mark}
            {time && <time>{time}</time>}
          </div>
          {children && (
            <div className={styles.text} dir="auto">
              {children}
            </div>
          )}
        </div>
      </div>
      {actions && <div className={styles.actions}>{actions}</div>}
    </li>
  );
}
