/*
 * Draws a window that holds a single note. It brings its own toolkit provider, notifications and
 * confirm dialog, because the tree of `App` is not part of it. The PDF viewer is mounted only
 * while the store says that it is open, so its code isn't needed before.
 */
import '@mantine/core/styles.layer.css';
import '@mantine/notifications/styles.layer.css';
import { Notifications } from '@mantine/notifications';
import { useSelector } from 'react-redux';
import { NoteWindowRoot } from '../aiNotepad/noteWindow/NoteWindowRoot';
import type { RootState } from '../foundation/store/store';
import { ToolkitProvider } from '../foundation/theme/ToolkitProvider';
import { lazyView } from './lazyView';
import { ConfirmDialogHost } from './modals/ConfirmDialogHost';

const PdfViewer = lazyView(async () => (await import('../media/pdf/PdfViewerModalContainer')).PdfViewerModalContainer);

export function NoteWindowApp({ noteId }: { noteId: string }) {
  const hasPdf = useSelector(({ modals }: RootState) => modals.pdfViewerModal.isOpenPdfViewerModal);
  return (
    <ToolkitProvider>
      <NoteWindowRoot noteId={noteId} />
      <Notifications limit={2} />
      <ConfirmDialogHost />
      {hasPdf && <PdfViewer />}
    </ToolkitProvider>
  );
}
