/*
 * Stands in for an attachment that can't be shown yet, with a spinner while the server works on it
 * and a message once that has failed.
 */
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import type { MultimediaMsgProps } from '../MultimediaMsgProps';
import styles from './attachments.module.css';

export function ProcessingAttachment({ name, processingStatus, downloadUrl, fill }: MultimediaMsgProps) {
  // Any other status, even a missing one, shows the spinner. The link to the original needs a
  // failure, a download address and a layout that doesn't fill its container.
  const hasFailed = processingStatus === 'failed';
  return (
    <div className={`${styles.processing} ${fill ? styles.filled : ''}`}>
      {hasFailed ? translator.__('media_not_processed') : <Spinner label={translator.__('please_wait')} />}
      <span className={styles.name} dir="auto" title={name}>
        {name}
      </span>
      {hasFailed && !fill && downloadUrl && (
        <a href={downloadUrl} target="_blank" rel="noopener noreferrer">
          {translator.__('media_download_original')}
        </a>
      )}
    </div>
  );
}
