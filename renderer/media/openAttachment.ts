/*
 * Decides what a click on an attached file does, and opens the viewer for images or PDFs. The
 * functions return thunks instead of acting at once, so a caller can see from a null that a click
 * would have no effect. Each viewer receives its addresses and download details in the action that
 * opens it.
 */
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { formatFileSize } from '../foundation/utils/fileSizes';
import { getFileExtension } from '../foundation/utils/fileTypes';
import { openInBrowser } from '../foundation/utils/openInBrowser';
import { toggleImageViewerModal } from '../modals/imageViewerModal';
import { togglePdfViewerModal } from '../modals/pdfViewerModal';
import { attachmentMediaModel } from './attachmentMediaModel';
import { documentAddresses } from './documentAddresses';
import type { MultimediaMsgProps } from './MultimediaMsgProps';
import { imageSourceOf } from './mediaCacheKeyOf';

/**
 * Either sign is enough: `a.PDF` counts whatever its content type is, and a file without an
 * extension counts if its type contains `pdf`.
 */
const isPdf = ({ name = '', contentType }: MultimediaMsgProps): boolean =>
  getFileExtension(name).toLowerCase() === 'pdf' || contentType?.includes('pdf') === true;

const openPdf =
  ({ fileId, name = '', ...file }: MultimediaMsgProps): AppThunk =>
  (dispatch) => {
    const [address, otherAddress = ''] = documentAddresses(file);
    // Without an address the viewer stays closed, even though `fileClickAction` has returned an
    // action for the file.
    if (!address) return;
    const { downloadUrl, streamUrl = '', apiDownloadPath } = file;
    // The file ID also serves as the `id`, so the progress of this download is stored apart from
    // that of the message.
    const download = { id: fileId, fileId, downloadUrl: downloadUrl || streamUrl, apiDownloadPath, name };
    dispatch(togglePdfViewerModal(true, address, name, fileId, otherAddress, download));
  };

/** Returns the action for a click on a file. Null when a click does nothing. */
export function fileClickAction(file: MultimediaMsgProps): AppThunk | null {
  // The order of the checks matters. A running download blocks the click, a PDF opens in the
  // viewer even if it has a link, and a link takes precedence over a download.
  const { mlink, onDownload, downloadProgress = 0 } = file;
  if (downloadProgress > 0) return null;
  if (isPdf(file)) return openPdf(file);
  if (mlink) return () => void openInBrowser(mlink);
  return onDownload ? () => onDownload() : null;
}

/** Returns a log line about loading or opening a file. */
export const fileLogLine = (what: string, { size = 0, contentType }: MultimediaMsgProps): string =>
  `[MultimediaMsg] ${what} (${formatFileSize(size)}) (${contentType})`;

/** Opens the image viewer. The user can switch to the other images of the same message. */
export const openImage =
  (file: MultimediaMsgProps): AppThunk =>
  (dispatch) => {
    const { id, fileId, gallery = [], galleryIndex = 0 } = file;
    // Cuts the address at the first `?` or `#`, so that a token or signature in the query doesn't
    // reach the log. For example, `a.png?size=2` is logged as `a.png`.
    log.info(`${fileLogLine('handleImagePreview', file)} ${imageSourceOf(file)?.replace(/[?#].*$/s, '')}`);
    // A gallery with a single image counts as none. The image is then described from the file
    // itself, as it also is when the index lies outside the gallery.
    const image = gallery.length > 1 ? gallery[galleryIndex] : undefined;
    const { url, cacheKey, downloadFile, ...own } = image ?? attachmentMediaModel({ ...file, id: fileId }, id);
    dispatch(toggleImageViewerModal(true, url, own.id, cacheKey, image ? gallery : null, galleryIndex, downloadFile));
  };
