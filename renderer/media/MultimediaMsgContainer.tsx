import type { GalleryImage } from '../modals/imageViewerModal';
import type { Attachment } from '../server/chatAdapters/records';

export interface MultimediaMsgProps extends Omit<Partial<Attachment>, 'id'> {
  /** The message's. */
  id: string;
  fileId?: number;
  voiceNote?: boolean;
  /** Percent of a running download; 0 without one. */
  downloadProgress?: number;
  onDownload?: () => void;
  fromChatPanel?: boolean;
  /** A tile of the message's picture grid, which it fills. */
  fill?: boolean;
  gallery?: readonly GalleryImage[];
  galleryIndex?: number;
}

/** One file of a message. */
export function MultimediaMsgContainer({ name, contentType, thumbnailUrl, downloadUrl, fill }: MultimediaMsgProps) {
  if (!contentType?.startsWith('image/')) return <div>{name}</div>;
  const size = fill ? { width: '100%', height: '100%' } : { maxWidth: '100%', maxHeight: 300 };
  return <img src={thumbnailUrl || downloadUrl} alt={name} style={{ display: 'block', objectFit: 'cover', ...size }} />;
}
