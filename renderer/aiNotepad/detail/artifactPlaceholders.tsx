import { Button, VisuallyHidden } from '@mantine/core';
import { CloudOff, TriangleAlert } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import type { RealtimeArtifactStatus } from '../state/contentState';
import styles from './artifactPlaceholders.module.css';
import { offlineHint } from './offlineHint';

interface RetryButtonProps {
  isOnline: boolean;
  onRetry: () => void;
}

/** The tooltip belongs to the surrounding element, because a disabled button can't show one. */
export function RetryButton({ isOnline, onRetry }: RetryButtonProps) {
  return (
    <span title={offlineHint(isOnline)}>
      <Button size="xs" variant="default" disabled={!isOnline} onClick={onRetry}>
        {translator.__('ai_notepad_retry')}
      </Button>
    </span>
  );
}

interface FailedPlaceholderProps extends RetryButtonProps {
  status: RealtimeArtifactStatus;
}

export function FailedPlaceholder({ status, isOnline, onRetry }: FailedPlaceholderProps) {
  if (status.regenerating)
    return (
      <div className={styles.line} role="status">
        <Spinner size={14} />
        {translator.__('ai_notepad_retrying')}
      </div>
    );
  // "network" is an error code, not a text for users, so the default message is shown instead.
  const reason = status.reason && status.reason !== 'network' ? status.reason : null;
  return (
    <div className={`${styles.line} ${styles.failed}`} role="alert">
      <Icon icon={TriangleAlert} size={16} />
      <span dir="auto">{reason ?? translator.__('ai_notepad_processing_failed')}</span>
      <RetryButton isOnline={isOnline} onRetry={onRetry} />
    </div>
  );
}

const LINES = [92, 100, 64];

/** Placeholder for a part of the note that is being written or loaded. */
export function GeneratingPlaceholder({ text }: { text: string }) {
  return (
    <div className={styles.lines} role="status" aria-busy="true">
      <VisuallyHidden>{text}</VisuallyHidden>
      {LINES.map((width) => (
        <span key={width} style={{ width: `${width}%` }} />
      ))}
    </div>
  );
}

/** Message for a part of the note that isn't available offline. */
export function OfflinePlaceholder({ text }: { text: string }) {
  return (
    <div className={styles.offline} role="status">
      <Icon icon={CloudOff} size={18} />
      <p>
        <strong>{translator.__('ai_notepad_offline_unavailable')}</strong>
        {text}
      </p>
    </div>
  );
}

/** Message instead of a part of the note, for example because the part is empty. */
export const TextPlaceholder = ({ text }: { text: string }) => <p className={styles.quiet}>{text}</p>;
