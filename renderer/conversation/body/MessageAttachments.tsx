import { Download } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { translator } from '../../foundation/text/translator';
import { attachmentMediaModel } from '../../media/attachmentMediaModel';
import { MultimediaMsgContainer } from '../../media/MultimediaMsgContainer';
import type { MultimediaMsgProps } from '../../media/MultimediaMsgProps';
import type { Attachment, Message } from '../../server/chatAdapters/records';
import { isVoiceNote } from '../text/messageLinkPatterns';
import { isImageAttachment } from './attachmentShapes';
import { ImageGrid } from './ImageGrid';
import { imageGridLayout } from './imageGridLayout';
import styles from './MessageBody.module.css';

export type FileOwner = Pick<Message, 'id' | 'attachment' | 'attachments'> &
  Partial<Pick<Message, 'transcript' | 'isPushToTalk'>>;

export interface MessageAttachmentsProps {
  message: FileOwner;
  /** Called with the file to download, or with nothing to download all files. */
  onDownloadAttachment?: ((attachment?: Partial<Attachment>) => void) | null;
  /** Percent downloaded, keyed by file ID. */
  fileProgress?: Readonly<Record<string, number>> | null;
}

/** The files of a message. Several images form a grid, and other files are listed below each other. */
export function MessageAttachments({ message, onDownloadAttachment, fileProgress }: MessageAttachmentsProps) {
  const isSeveral = message.attachments.length > 1;
  const files: readonly Partial<Attachment>[] = isSeveral ? message.attachments : [message.attachment];
  const images = isSeveral ? files.filter(isImageAttachment) : [];
  const layout = imageGridLayout(images);
  const gallery = layout
    ? images.map((image, place) => attachmentMediaModel(image, `${message.id}_${image.id ?? place}`))
    : [];

  const drawFile = (
    file: Partial<Attachment>,
    tile?: Pick<MultimediaMsgProps, 'fill' | 'gallery' | 'galleryIndex'>,
  ) => (
    <MultimediaMsgContainer
      {...file}
      key={file.id}
      id={message.id}
      fileId={file.id}
      voiceNote={isVoiceNote(message, file)}
      downloadProgress={fileProgress?.[String(file.id)] ?? 0}
      onDownload={onDownloadAttachment ? () => onDownloadAttachment(file) : undefined}
      {...tile}
    />
  );
  const drawTile = (place: number) =>
    drawFile(images[place] as Partial<Attachment>, { fill: true, gallery, galleryIndex: place });

  return (
    <div className={styles.files}>
      {layout && <ImageGrid layout={layout} renderTile={drawTile} />}
      {(layout ? files.filter((file) => !isImageAttachment(file)) : files).map((file) => drawFile(file))}
      {/* In a browser tab, one click can download only one file. So only the desktop app has a button that downloads all files. */}
      {isSeveral && isDesktopBuild && onDownloadAttachment && (
        <button
          type="button"
          className={`${controls.link} ${styles.downloadAll}`}
          onClick={() => onDownloadAttachment()}
        >
          <Icon icon={Download} size={14} />
          {translator.__('download_all_word')}
        </button>
      )}
    </div>
  );
}
