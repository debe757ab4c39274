/*
 * Connects the PDF dialog to the Redux store. The addresses, title and download come from the
 * `pdfViewerModal` state, `usePdfDocument` turns them into a loader state, and closing dispatches
 * an action.
 */
import { useDispatch, useSelector } from 'react-redux';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { togglePdfViewerModal } from '../../modals/pdfViewerModal';
import { useViewerDownload } from '../useViewerDownload';
import { PdfViewerModal } from './PdfViewerModal';
import { usePdfDocument } from './usePdfDocument';

export function PdfViewerModalContainer() {
  useReturnFocus();
  const dispatch = useDispatch<AppDispatch>();
  const { pdfFileUrl, pdfFileFallbackUrl, pdfFileId, pdfFileTitle, downloadFile } = useSelector(
    ({ modals }: RootState) => modals.pdfViewerModal,
  );
  // Called here, above the element with the changing key, so the loader isn't reset when the
  // dialog is mounted anew.
  const { state, submitPassword } = usePdfDocument({
    url: pdfFileUrl,
    fallbackUrl: pdfFileFallbackUrl,
    fileId: pdfFileId,
  });
  // `useViewerDownload` is a hook although it stands in the JSX, so no early return may be added
  // before this point.
  return (
    <PdfViewerModal
      // The React key changes with the document, so that each document starts with the default view, for example
      // without a sidebar.
      key={pdfFileUrl}
      state={state}
      onPassword={submitPassword}
      title={pdfFileTitle}
      download={useViewerDownload(downloadFile)}
      onClose={() => dispatch(togglePdfViewerModal(false))}
    />
  );
}
