/*
 * Renders one button that either starts or cancels the download of a file, depending on the
 * progress in the file's props. It keeps no state of its own, so icon, label, test ID and click
 * handler switch together when the parent passes a new progress.
 */
import { Download, X } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { stopDownload } from '../downloadAttachment';
import type { MultimediaMsgProps } from '../MultimediaMsgProps';
import styles from './faces.module.css';

interface DownloadActionProps {
  file: MultimediaMsgProps;
  /** Lies on a picture or video, and shows while somebody points there. */
  isOverMedia?: boolean;
}

/** Saves a file, and ends that while it runs. */
export function DownloadAction({ file, isOverMedia = false }: DownloadActionProps) {
  const { onDownload, downloadProgress = 0 } = file;
  if (!onDownload) return null;
  // A missing progress counts as 0. At 0 a click calls onDownload, at 5 it calls stopDownload.
  // Until a progress above 0 arrives, the button therefore still offers the download.
  const isRunning = downloadProgress > 0;
  const label = translator.__(isRunning ? 'media_stop_download' : 'download_word');
  return (
    <button
      type="button"
      className={`${styles.download} ${isOverMedia ? styles.overMedia : ''}`}
      data-testid={isRunning ? 'attachment-stop-download' : 'attachment-download'}
      title={label}
      aria-label={`${label}: ${file.name}`}
      onClick={() => (isRunning ? stopDownload(file) : onDownload())}
    >
      <Icon icon={isRunning ? X : Download} size={16} />
    </button>
  );
}
