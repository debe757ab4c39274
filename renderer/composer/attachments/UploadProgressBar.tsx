/*
 * Shows how far an upload has come, as a sentence, as counts and as a bar, with a button to cancel
 * it. It holds no state: the parent passes the numbers in and handles the cancelling.
 */
import { Progress } from '@mantine/core';
import { X } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import styles from './UploadProgressBar.module.css';

interface UploadProgressBarProps {
  isUploading: boolean;
  currUploadedCnt?: number;
  totalUploadCnt?: number;
  totalUploadPercent?: number;
  onCancel: () => void;
}

export function UploadProgressBar(props: UploadProgressBarProps) {
  const { isUploading, currUploadedCnt: current = 0, totalUploadCnt: total = 0, onCancel } = props;
  // Must be from 0 to 100, because the bar's second section takes the remainder: 30 gives sections
  // of 30 and 70. Only the first section has ARIA attributes, so the remainder isn't announced as
  // progress.
  const { totalUploadPercent: percent = 0 } = props;
  if (!isUploading) return null;
  // Also serves as the bar's accessible label.
  const progress = translateFormat('uploading_files_progress', { current, total });
  return (
    <div className={styles.upload} data-testid="sendbar-upload">
      <span className={styles.text}>{progress}</span>
      <span className={styles.numbers}>
        {current}/{total}
      </span>
      <Progress.Root className={styles.bar} size="md">
        <Progress.Section value={percent} color="var(--accent-text)" striped animated aria-label={progress} />
        <Progress.Section value={100 - percent} color="var(--surface-hover)" withAria={false} />
      </Progress.Root>
      <button type="button" className={controls.iconButton} title={translator.__('cancel_word')} onClick={onCancel}>
        <Icon icon={X} />
      </button>
    </div>
  );
}
