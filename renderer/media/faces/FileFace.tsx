/*
 * Draws a file's card and, beside it, the button that downloads the file. A click on the card
 * dispatches the opening action, if the file has one.
 */
import { useDispatch } from 'react-redux';
import { FileCard } from '../../composer/pieces/FileCard';
import type { AppDispatch } from '../../foundation/store/store';
import type { MultimediaMsgProps } from '../MultimediaMsgProps';
import { openingOf } from '../openAttachment';
import { DownloadAction } from './DownloadAction';
import styles from './faces.module.css';

/** A file without a preview. */
export function FileFace(file: MultimediaMsgProps) {
  const dispatch = useDispatch<AppDispatch>();
  // Worked out during rendering but dispatched only on a click. Without an action, the same card
  // is put in a div, so that keyboard users don't reach a button that does nothing.
  const open = openingOf(file);
  const { name = '', size, mlink, downloadProgress } = file;
  const card = <FileCard name={name} size={size} mlink={mlink} downloadProgress={downloadProgress} />;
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
