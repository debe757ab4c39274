/*
 * Renders the state of one recording's upload as an alert, a progress bar or nothing. `kind`
 * selects the branch, while `entry` supplies the text and the byte counts, so nothing appears
 * without an entry.
 */
import { Progress } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import type { UploadEntry } from '../recorderSlice';
import styles from './RecorderUploadStatus.module.css';

interface RecorderUploadState {
  kind: 'none' | 'active' | 'failed' | 'uploaded';
  entry?: UploadEntry;
}

/**
 * A reason missing from this table gets the network text in `recorderUploadFailureText`.
 */
const failureKeys: Partial<Record<NonNullable<UploadEntry['reason']>, string>> = {
  format: 'recorder_upload_failed_format',
  size: 'recorder_upload_failed_size',
  too_large: 'recorder_upload_failed_size',
  server: 'recorder_upload_failed_server',
  auth: 'recorder_upload_failed_auth',
  timeout: 'recorder_upload_failed_timeout',
};

/**
 * The entry's own message wins over its reason. `||` also skips an empty message, which `??` would
 * show as a blank alert.
 */
export const recorderUploadFailureText = ({ message, reason }: UploadEntry): string =>
  message || translator.__((reason && failureKeys[reason]) ?? 'recorder_upload_failed_network');

/** Null while the progress is unknown. */
function percentOf({ phase, loaded, total }: UploadEntry): number | null {
  // 1 of 3 bytes gives 33, and 105 of 100 is capped at 100. The check of `total` prevents a
  // division by zero.
  return phase === 'uploading' && total > 0 ? Math.min(100, Math.round((loaded / total) * 100)) : null;
}

export function RecorderUploadStatus({ status: { kind, entry } }: { status: RecorderUploadState }) {
  if (!entry) return null;
  if (kind === 'failed') {
    return (
      <p role="alert" className={styles.failed}>
        {recorderUploadFailureText(entry)}
      </p>
    );
  }
  if (kind !== 'active') return null;
  // Null gives a full, striped, moving bar without a number. A real 0 stays 0, because `??`
  // replaces only null and undefined.
  const percent = percentOf(entry);
  const label = translator.__(entry.phase === 'processing' ? 'recorder_processing' : 'recorder_uploading');
  return (
    <div role="status" className={styles.active}>
      <span>{label}</span>
      {percent !== null && <span className={styles.percent}>{percent}%</span>}
      <Progress
        className={styles.bar}
        size="sm"
        value={percent ?? 100}
        striped={percent === null}
        animated={percent === null}
        aria-label={label}
      />
    </div>
  );
}
