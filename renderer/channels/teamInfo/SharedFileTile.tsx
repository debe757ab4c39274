/*
 * Draws one shared file as a row: a button that opens it, and hover actions beside it. The stored
 * entry is reshaped twice: `saved` has the few fields needed for downloading, and `file` has what
 * the media helpers need to find a thumbnail and the click action. The download state made from
 * `saved` flows back into `file` and the card, so both report the same progress.
 */
import { memo } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { FileCard } from '../../composer/pieces/FileCard';
import { openDrivePicker } from '../../drive/chat/openDrivePicker';
import { toPickerFile } from '../../drive/chat/toPickerFile';
import { selectCanSaveToDrive } from '../../drive/state/driveSelectors';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { FileHoverActions } from '../../media/FileHoverActions';
import type { MultimediaMsgProps } from '../../media/MultimediaMsgProps';
import { imageSourceOf, mediaCacheKeyOf } from '../../media/mediaCacheKeyOf';
import { fileClickAction, openImage } from '../../media/openAttachment';
import { SmallImage } from '../../media/SmallImage';
import { useViewerDownload } from '../../media/useViewerDownload';
import { selectIsRestricted } from '../../people/selectIsRestricted';
import styles from './TeamInfoPanel.module.css';
import type { FileEntry } from './teamInfoSlice';

interface SharedFileTileProps {
  file: FileEntry;
  isTabStop: boolean;
}

export const SharedFileTile = memo(function SharedFileTile({ file: entry, isTabStop }: SharedFileTileProps) {
  // `rest` is spread into `file` below, so whatever is taken out here, such as `mlink`, doesn't
  // get there unless it is added again.
  const { id: fileId, messageId, uploaderName, createdAt, mlink: _link, ...rest } = entry;
  const dispatch = useDispatch<AppDispatch>();
  const isRestricted = useSelector(selectIsRestricted);
  // Saving to the drive names the message that holds the file, so a file without a message can't
  // offer it.
  const canSaveToDrive = useSelector(({ drive }: RootState) => selectCanSaveToDrive(drive)) && messageId !== null;
  const saveToDrive = () =>
    void dispatch(openDrivePicker({ kind: 'save', messageId: String(messageId), files: [toPickerFile(entry)] }));
  // A file without a message uses its own id instead. With messageId 12 and fileId 40 this is
  // '12', and with messageId null it is '40'.
  const id = String(messageId ?? fileId);
  const { name, downloadUrl, apiDownloadPath } = entry;
  const saved = { id, fileId, name, downloadUrl, apiDownloadPath };
  const download = useViewerDownload(saved);
  const file: MultimediaMsgProps = {
    ...rest,
    id,
    fileId,
    downloadProgress: download?.percent,
    onDownload: download?.start,
  };
  const isImage = imageSourceOf(file) !== null;
  // Null for restricted users and for files without a download address. The button then stays
  // focusable for the arrow keys, but is marked as disabled and ignores clicks.
  const open = isRestricted || !downloadUrl ? null : isImage ? openImage(file) : fileClickAction(file);
  return (
    <li className={styles.row}>
      <button
        type="button"
        className={styles.open}
        data-arrow-row={fileId}
        tabIndex={isTabStop ? 0 : -1}
        aria-disabled={!open || undefined}
        onClick={() => open && dispatch(open)}
      >
        <FileCard
          name={name}
          size={entry.size}
          uploaderName={uploaderName}
          updatedAt={createdAt}
          downloadProgress={download?.percent}
          thumbnail={
            isImage ? (
              <SmallImage cacheKey={mediaCacheKeyOf(file)} address={imageSourceOf(file)} className={styles.picture} />
            ) : undefined
          }
        />
      </button>
      <FileHoverActions file={saved} onSaveToDrive={canSaveToDrive ? saveToDrive : undefined} />
    </li>
  );
});
