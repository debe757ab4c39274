import { Button } from '@mantine/core';
import { Inbox, type LucideIcon, TriangleAlert } from 'lucide-react';
import { useRetryAfterOutage } from '../session/useRetryAfterOutage';
import { translator } from '../text/translator';
import { Icon } from './Icon';
import styles from './ListFace.module.css';
import { useReturnFocus } from './useReturnFocus';

interface ListFaceProps {
  state: 'loading' | 'empty' | 'failed';
  /** What is missing, or what went wrong; a list that loads needs no words. */
  text?: string;
  /** What the server said of a failure. */
  detail?: string | null;
  icon?: LucideIcon;
  onRetry?: () => void;
}

const PLACEHOLDERS = [72, 54, 63, 46];

/** The button goes as soon as it is pressed: whoever was searching goes on in their field. */
function RetryButton({ onClick }: { onClick: () => void }) {
  useReturnFocus();
  return (
    <Button size="xs" variant="default" onClick={onClick}>
      {translator.__('try_again')}
    </Button>
  );
}

/** What a list shows while it has no rows: every list has these three faces. */
export function ListFace({ state, text, detail, icon, onRetry }: ListFaceProps) {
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
    <div className={styles.face} role={hasFailed ? 'alert' : undefined}>
      <Icon icon={icon ?? (hasFailed ? TriangleAlert : Inbox)} size={32} strokeWidth={1.5} className={styles.glyph} />
      <p>
        {text ?? translator.__('something_went_wrong')}
        {detail && <small>{detail}</small>}
      </p>
      {hasFailed && onRetry && <RetryButton onClick={onRetry} />}
    </div>
  );
}
