/*
 * Keeps the state of the PDF viewer in the store and provides the thunk that opens and closes it.
 * The thunk writes the address, title, ID and fallback address one by one, and then sets the open
 * flag together with the download. Closing without further arguments returns to the initial state.
 */
import type { AppThunk } from '../foundation/store/store';
import type { DownloadDescription } from '../media/downloadAttachment';
import { createDialogReducer } from './createDialogReducer';

type Id = string | number;

interface PdfViewerState {
  isOpenPdfViewerModal: boolean;
  pdfFileUrl: string;
  pdfFileTitle: string;
  /** The attachment's ID, used to cache the document and to request new addresses. Empty disables both. */
  pdfFileId: Id;
  /** Another address of the document. `pdfAddresses` decides which of the two is tried first. */
  pdfFileFallbackUrl: string;
  downloadFile: DownloadDescription | null;
}

const initialState: PdfViewerState = {
  isOpenPdfViewerModal: false,
  pdfFileUrl: '',
  pdfFileTitle: '',
  pdfFileId: '',
  pdfFileFallbackUrl: '',
  downloadFile: null,
};

interface Toggled {
  toggle: boolean;
  downloadFile?: DownloadDescription | null;
}

const { reducer, types } = createDialogReducer(initialState, {
  // A missing download becomes null, so the file of the previous document cannot remain.
  TOGGLE_PDF_VIEWER_MODAL: ({ toggle, downloadFile }: Toggled) => ({
    isOpenPdfViewerModal: toggle,
    downloadFile: downloadFile || null,
  }),
  SET_PDF_FILE_URL: ({ url }: { url: string }) => ({ pdfFileUrl: url }),
  SET_PDF_FILE_TITLE: ({ title }: { title: string }) => ({ pdfFileTitle: title }),
  SET_PDF_FILE_ID: ({ fileId }: { fileId: Id }) => ({ pdfFileId: fileId }),
  SET_PDF_FILE_FALLBACK_URL: ({ url }: { url: string }) => ({ pdfFileFallbackUrl: url }),
});

export const pdfViewerModal = reducer;

const setPdfFileUrl = (url: string) => ({ type: types.SET_PDF_FILE_URL, url });
const setPdfFileTitle = (title: string) => ({ type: types.SET_PDF_FILE_TITLE, title });
const setPdfFileId = (fileId: Id) => ({ type: types.SET_PDF_FILE_ID, fileId });
const setPdfFileFallbackUrl = (url: string) => ({ type: types.SET_PDF_FILE_FALLBACK_URL, url });

export const togglePdfViewerModal =
  (
    toggle?: boolean,
    url = '',
    title = '',
    fileId: Id = '',
    fallbackUrl = '',
    downloadFile: DownloadDescription | null = null,
  ): AppThunk =>
  (dispatch, getState) => {
    // Without a `toggle`, the viewer switches to the opposite of its current state.
    const isOpen = toggle ?? !getState().modals.pdfViewerModal.isOpenPdfViewerModal;
    // These four values are stored as passed, on opening and on closing. After a plain
    // `togglePdfViewerModal()` they are empty, because the defaults are.
    dispatch(setPdfFileUrl(url));
    dispatch(setPdfFileTitle(title));
    dispatch(setPdfFileId(fileId));
    dispatch(setPdfFileFallbackUrl(fallbackUrl));
    // Comes last, so that the viewer does not open while the fields still describe the previous
    // document.
    dispatch({ type: types.TOGGLE_PDF_VIEWER_MODAL, toggle: isOpen, downloadFile: isOpen ? downloadFile : null });
  };
