import type { GalleryImage } from '../modals/imageViewerModal';
import type { Attachment } from '../server/chatAdapters/records';

export interface MultimediaMsgProps extends Omit<Partial<Attachment>, 'id'> {
  /** The message's ID. `fileId` is the ID of the attachment. */
  id: string;
  fileId?: number;
  voiceNote?: boolean;
  /** Percent, or 0 when no download is running. */
  downloadProgress?: number;
  /** Missing when the user may not download files. */
  onDownload?: () => void;
  /** True for a tile in a grid of several images. The image then fills its tile. */
  fill?: boolean;
  gallery?: readonly GalleryImage[];
  galleryIndex?: number;
}
