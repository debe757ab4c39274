/*
 * Shows a file as a card with a download button next to it. The card itself is a button only if
 * there is an action that opens the file.
 */
import { useDispatch } from 'react-redux';
import { FileCard } from '../../composer/pieces/FileCard';
import type { AppDispatch } from '../../foundation/store/store';
import type { MultimediaMsgProps } from '../MultimediaMsgProps';
import { fileClickAction } from '../openAttachment';
import styles from './attachments.module.css';
import { DownloadAction } from './DownloadAction';

/** A file without a preview. */
export function FileAttachment(file: MultimediaMsgProps) {
  const dispatch = useDispatch<AppDispatch>();
  const open = fileClickAction(file);
  const { name = '', size, mlink, downloadProgress } = file;
  const card = <FileCard name={name} size={size} mlink={mlink} downloadProgress={downloadProgress} />;
  // The two buttons are siblings, because HTML doesn't allow a button inside another, and a click
  // on download would otherwise bubble up and open the file too.
  return (
    <div className={styles.file}>
      {open ? (
        <button type="button" className={styles.openFile} onClick={() => dispatch(open)}>
          {card}
        </button>
      ) : (
        <div className={styles.openFile}>{card}</div>
      )}
      <DownloadAction file={file} />
    </div>
  );
}
