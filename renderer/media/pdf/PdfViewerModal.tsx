/*
 * Shows the PDF viewer in a dialog that fills the window. The dialog's own close button and its
 * handling of Escape are turned off, because `PdfViewer` has both and must first close menus and
 * panels.
 */
import { Dialog } from '../../foundation/dialogs/Dialog';
import { PdfViewer, type PdfViewerProps } from './PdfViewer';
import styles from './PdfViewerModal.module.css';

/**
 * Makes `onClose` required, since without it `PdfViewer` would behave as an embedded one.
 */
type PdfViewerModalProps = PdfViewerProps & { onClose: () => void };

export function PdfViewerModal(props: PdfViewerModalProps) {
  return (
    <Dialog
      opened
      isPassing
      fullScreen
      withCloseButton={false}
      closeOnEscape={false}
      onClose={props.onClose}
      radius={0}
      padding={0}
      transitionProps={{ duration: 0 }}
      classNames={{ body: styles.body }}
      styles={{ content: { height: '100%', background: 'var(--surface)' } }}
      aria-label={props.title}
    >
      <PdfViewer {...props} />
    </Dialog>
  );
}
