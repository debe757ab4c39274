import type { KeyboardEvent, ReactNode } from 'react';
import styles from './ViewRow.module.css';

interface ViewRowProps {
  picture: ReactNode;
  /** Shown in bold, for example the name of an author or a room. */
  name?: string;
  /** Icon or label after `name` and `meta`. */
  mark?: ReactNode;
  meta?: string;
  time?: string;
  children?: ReactNode;
  /** The tooltip of the whole row. */
  title?: string;
  isUnread?: boolean;
  /** True while a request that removes the row is running. */
  isLeaving?: boolean;
  actions?: ReactNode;
  /** HTML ID of the row. Its buttons use it as `aria-describedby`, so that screen readers name the row. */
  id?: string;
  /** Missing when the row can't be opened. */
  onOpen?: () => void;
}

/** One message, room or draft in a view. A click opens it, except on its buttons. */
export function ViewRow(props: ViewRowProps) {
  const { picture, name, mark, meta, time, children, title, isUnread, isLeaving, actions, id, onOpen } = props;
  const openByKey = (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    onOpen?.();
  };
  // The row isn't a <button>, because it may contain links from a message, which a button must not contain.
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
