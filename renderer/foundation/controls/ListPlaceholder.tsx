import { Button } from '@mantine/core';
import { Inbox, type LucideIcon, TriangleAlert } from 'lucide-react';
import { useRetryAfterOutage } from '../session/useRetryAfterOutage';
import { translator } from '../text/translator';
import { Icon } from './Icon';
import styles from './ListPlaceholder.module.css';
import { useReturnFocus } from './useReturnFocus';

interface ListPlaceholderProps {
  state: 'loading' | 'empty' | 'failed';
  /** Says that the list is empty, or what went wrong. Not needed while loading. */
  text?: string;
  /** A second, smaller text, such as a hint or the server's error message. */
  detail?: string | null;
  icon?: LucideIcon;
  onRetry?: () => void;
}

const PLACEHOLDERS = [72, 54, 63, 46];

/**
 * This button disappears when the user clicks it. The focus then returns to the element that had it before, such as a
 * search field.
 */
function RetryButton({ onClick }: { onClick: () => void }) {
  useReturnFocus();
  return (
    <Button size="xs" variant="default" onClick={onClick}>
      {translator.__('try_again')}
    </Button>
  );
}

/** Shown in place of the rows while a list is loading, is empty or couldn't be loaded. */
export function ListPlaceholder({ state, text, detail, icon, onRetry }: ListPlaceholderProps) {
  useRetryAfterOutage(state === 'failed' ? onRetry : undefined);
  if (state === 'loading') {
    return (
      <div className={styles.loading} role="status" aria-label={translator.__('please_wait')}>
        {PLACEHOLDERS.map((width) => (
          <span key={width} className={styles.row}>
            <span className={styles.picture} />
            <span className={styles.line} style={{ width: `${width}%` }} />
          </span>
        ))}
      </div>
    );
  }
  const hasFailed = state === 'failed';
  return (
    <div className={styles.placeholder} role={hasFailed ? 'alert' : undefined}>
      <Icon icon={icon ?? (hasFailed ? TriangleAlert : Inbox)} size={32} strokeWidth={1.5} className={styles.glyph} />
      <p>
        {text ?? translator.__('something_went_wrong')}
        {detail && <small>{detail}</small>}
      </p>
      {hasFailed && onRetry && <RetryButton onClick={onRetry} />}
    </div>
  );
}
