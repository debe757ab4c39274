/*
 * Draws the common frame of the notices around a conversation: an icon, the text, then an optional
 * action, extra content and a close button, in that order. It keeps no state, so a click on the
 * close button only calls `onClose`, and the caller has to remove the strip.
 */
import { Button } from '@mantine/core';
import { type LucideIcon, X } from 'lucide-react';
import type { HTMLAttributes, ReactNode } from 'react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import styles from './Strip.module.css';

interface StripProps extends HTMLAttributes<HTMLDivElement> {
  icon: LucideIcon;
  children: ReactNode;
  /** `raised` is for notices that need attention, `plain` for mere information. */
  look?: 'plain' | 'raised' | 'danger';
  action?: { label: string; onClick: () => void; disabled?: boolean; testId?: string };
  extra?: ReactNode;
  /**
   * The close button appears only with this handler. `closeLabel` has no effect without it.
   */
  onClose?: () => void;
  closeLabel?: string;
}

/** A notice with at most one `action`. `extra` can contain more buttons. */
export function Strip(props: StripProps) {
  // `className` is taken out so that it adds to the strip's own classes instead of replacing them.
  // Everything in `rest`, such as `role` or a test id, lands on the outer element.
  const { icon, children, look = 'plain', action, extra, onClose, closeLabel, className = '', ...rest } = props;
  const closing = closeLabel ?? translator.__('close_word');
  return (
    <div className={`${styles.strip} ${styles[look]} ${className}`} {...rest}>
      <Icon icon={icon} size={16} className={styles.icon} />
      <span className={styles.text}>{children}</span>
      {action && (
        <Button
          size="compact-sm"
          variant="default"
          disabled={action.disabled}
          data-testid={action.testId}
          onClick={action.onClick}
        >
          {action.label}
        </Button>
      )}
      {extra}
      {onClose && (
        <button
          type="button"
          className={`${controls.iconButton} ${controls.small}`}
          title={closing}
          aria-label={closing}
          onClick={onClose}
        >
          <Icon icon={X} size={16} />
        </button>
      )}
    </div>
  );
}
