/*
 * Draws a card with the icon, name and size of a Drive file, and a button that hands the link to
 * the caller. It keeps no state and requests nothing, so whether the link opens in the app or
 * elsewhere is decided by `onOpen`.
 */
import type { OpenUrl } from '../conversation/body/linkify';
import { DriveIcon } from '../drive/text/DriveIcon';
import { driveIconName } from '../drive/text/driveIconName';
import { formatDriveSize } from '../drive/text/formatDriveSize';
import controls from '../foundation/controls/controls.module.css';
import { translator } from '../foundation/text/translator';
import type { DriveAttachment } from '../server/apiSchemas/drive';
import styles from './DriveChatCard.module.css';

interface DriveChatCardProps {
  /**
   * The icon depends on the content type, not on the extension in the name.
   */
  file: Pick<DriveAttachment, 'name' | 'content_type' | 'byte_size'>;
  url: string;
  onOpen: OpenUrl;
}

/**
 * Card for a Drive file in a chat message. Sending the message does not share the file, so some members may be unable
 * to open it.
 */
export function DriveChatCard({ file: { name, content_type, byte_size }, url, onOpen }: DriveChatCardProps) {
  // With `dir="auto"`, a name in Arabic or Hebrew runs from right to left, whatever the language
  // of the app.
  return (
    <div className={styles.card} data-testid="drive-chat-card">
      <span className={styles.icon}>
        <DriveIcon name={driveIconName({ kind: 'file', content_type })} size={24} />
      </span>
      <div className={styles.words}>
        <strong className={styles.name} dir="auto" title={name}>
          {name}
        </strong>
        <span className={styles.detail}>
          {translator.__('drive_title')} · {formatDriveSize(byte_size)}
        </span>
        <button type="button" className={`${controls.link} ${styles.open}`} onClick={(event) => onOpen(url, event)}>
          {translator.__('drive_open_drive')}
        </button>
        <small className={styles.detail}>{translator.__('drive_file_access_in_chat')}</small>
      </div>
    </div>
  );
}
