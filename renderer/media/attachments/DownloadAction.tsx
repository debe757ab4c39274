import { Download, X } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { stopDownload } from '../downloadAttachment';
import type { MultimediaMsgProps } from '../MultimediaMsgProps';
import styles from './attachments.module.css';

interface DownloadActionProps {
  file: MultimediaMsgProps;
  /**
   * True when the button lies on an image or video. It is then visible only on hover, on keyboard focus and during a
   * download.
   */
  isOverMedia?: boolean;
}

/** Downloads a file. During the download, a click cancels it. */
export function DownloadAction({ file, isOverMedia = false }: DownloadActionProps) {
  const { onDownload, downloadProgress = 0 } = file;
  if (!onDownload) return null;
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
