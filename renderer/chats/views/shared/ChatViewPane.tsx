import { type LucideIcon, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef } from 'react';
import { useDispatch } from 'react-redux';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { useFocusAfterAction } from '../../../foundation/controls/useFocusAfterAction';
import { useReturnFocus } from '../../../foundation/controls/useReturnFocus';
import { isText } from '../../../foundation/inputGuard/writing';
import type { AppDispatch } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import { closeChatView } from '../openChatViews';
import styles from './ChatViewPane.module.css';

interface ChatViewPaneProps {
  icon: LucideIcon;
  heading: string;
  count?: string | null;
  /** Buttons or filters beside the heading. */
  controls?: ReactNode;
  isBusy?: boolean;
  /** Called by the close button. If missing, the button closes the current chat view. */
  onClose?: () => void;
  children: ReactNode;
}

const STEPS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };

/** Handles the arrow keys, which move the focus between the rows, and from the heading to the first row. */
function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const step = STEPS[event.key];
  const isPlain = !(event.altKey || event.ctrlKey || event.metaKey || event.shiftKey);
  const target = event.target as HTMLElement;
  if (!step || !isPlain || event.defaultPrevented || !event.currentTarget.contains(target)) return;
  const openers = [...event.currentTarget.querySelectorAll<HTMLElement>('[data-view-row]')];
  const row = target.closest('li')?.querySelector<HTMLElement>('[data-view-row]');
  const next = openers[row ? openers.indexOf(row) + step : 0];
  if (!next || target.closest('[role="menu"], [aria-haspopup]')) return;
  event.preventDefault();
  next.focus();
}

/** The frame of each view that replaces the conversation. It has a heading, a close button and the content. */
export function ChatViewPane(props: ChatViewPaneProps) {
  const { icon, heading, count, controls: headControls, isBusy = false, children } = props;
  const dispatch = useDispatch<AppDispatch>();
  const headingId = useId();
  const title = useRef<HTMLHeadingElement>(null);
  const body = useRef<HTMLDivElement>(null);
  const keepFocus = useFocusAfterAction(body, title);
  const close = props.onClose ?? (() => dispatch(closeChatView()));
  useReturnFocus();
  useEffect(() => title.current?.focus({ preventScroll: true }), []);
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const target = event.target as HTMLElement;
    const isInside = event.currentTarget.contains(target);
    // Space presses a button. All other letters on a button or beside a row are meant for the search field.
    const isSearch = isInside && event.key !== ' ' && (target === body.current || target.matches('button'));
    if (event.key === 'Escape' && !event.shiftKey && isInside && !event.defaultPrevented) close();
    // The heading has the focus when the view opens, but typed letters are meant for the search field, if there is one.
    // They replace the last search, which the field still shows.
    else if ((target === title.current || isSearch) && isText(event.nativeEvent)) {
      const field = body.current?.querySelector<HTMLInputElement>('input[type="text"]');
      field?.focus();
      field?.select();
    } else if (target === title.current && ['PageUp', 'PageDown'].includes(event.key)) {
      // The browser then scrolls the content. The heading is outside of it.
      body.current?.focus();
    } else if (target !== body.current) {
      // After Page Down or a click beside a row, the content itself has the focus, and the arrow keys scroll it.
      moveFocus(event);
    }
  };
  return (
    <section className={styles.pane} aria-labelledby={headingId} data-testid="chat-view" onKeyDown={onKeyDown}>
      <header className={styles.head}>
        <Icon icon={icon} className={styles.icon} />
        <h2 ref={title} id={headingId} tabIndex={-1}>
          {heading}
        </h2>
        {count && <span className={styles.count}>{count}</span>}
        <span className={styles.gap} />
        {headControls}
        <button type="button" className={controls.iconButton} title={translator.__('close_word')} onClick={close}>
          <Icon icon={X} />
        </button>
      </header>
      <div ref={body} className={styles.body} tabIndex={-1} aria-busy={isBusy} {...keepFocus}>
        <div className={styles.column}>{children}</div>
      </div>
    </section>
  );
}
