import { X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react';
import { focusComposer } from '../composer/focus/focusComposer';
import controls from '../foundation/controls/controls.module.css';
import { Icon } from '../foundation/controls/Icon';
import { useReturnFocus } from '../foundation/controls/useReturnFocus';
import { translator } from '../foundation/text/translator';
import styles from './ThreadPanel.module.css';

interface SidePanelProps {
  label: string;
  /** The visible heading. `label` is the name of the panel for screen readers. */
  heading: ReactNode;
  closeLabel?: string;
  id?: string;
  testId: string;
  onClose: () => void;
  children: ReactNode;
}

const TYPED_IN = 'input, textarea, select, [contenteditable="true"]';

/**
 * Moves the keyboard focus into a panel when it opens, and back when it closes. Returns the ref for the panel's element.
 */
function usePanelFocus() {
  const element = useRef<HTMLElement>(null);
  useReturnFocus(focusComposer);
  useEffect(() => element.current?.focus({ preventScroll: true }), []);
  return element;
}

/** A panel beside the conversation, with a heading and a close button. */
export function SidePanel({ label, heading, closeLabel, id, testId, onClose, children }: SidePanelProps) {
  const element = usePanelFocus();
  const closeByKey = (event: KeyboardEvent<HTMLElement>) => {
    const target = event.target as HTMLElement;
    // React also reports keys here from dialogs and menus that the panel has opened, although their elements are
    // outside the panel. Such keys are ignored.
    const isInside = event.currentTarget.contains(target) && !target.closest(TYPED_IN);
    if (event.key !== 'Escape' || !isInside || event.defaultPrevented) return;
    event.preventDefault();
    onClose();
  };
  return (
    <section
      ref={element}
      id={id}
      className={styles.panel}
      aria-label={label}
      tabIndex={-1}
      data-testid={testId}
      onKeyDown={closeByKey}
    >
      <header className={styles.head}>
        <h2>{heading}</h2>
        <button
          type="button"
          className={controls.iconButton}
          title={closeLabel ?? translator.__('close_word')}
          data-testid={`${testId}-close`}
          onClick={onClose}
        >
          <Icon icon={X} />
        </button>
      </header>
      {children}
    </section>
  );
}
