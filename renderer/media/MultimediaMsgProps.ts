import type { GalleryImage } from '../modals/imageViewerModal';
import type { Attachment } from '../server/chatAdapters/records';

/** One file of a message, as it came, and how it stands there. */
export interface MultimediaMsgProps extends Omit<Partial<Attachment>, 'id'> {
  /** The message's. */
  id: string;
  fileId?: number;
  voiceNote?: boolean;
  /** Percent of a running download; 0 without one. */
  downloadProgress?: number;
  /** Absent for who may not. */
  onDownload?: () => void;
  /** A tile of the message's picture grid, which it fills. */
  fill?: boolean;
  gallery?: readonly GalleryImage[];
  galleryIndex?: number;
}
