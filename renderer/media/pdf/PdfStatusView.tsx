/*
 * Fills the place of the pages as long as there is no document to show. The loader state picks one
 * of three faces: the password form, an error message with a download button, or a spinner with
 * the progress.
 */
import { FileX } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import { DownloadButton } from '../DownloadButton';
import type { ViewerDownload } from '../useViewerDownload';
import { PdfPasswordForm } from './PdfPasswordForm';
import styles from './PdfStatusView.module.css';
import type { PdfLoaderState } from './pdfDocumentLoader';

interface PdfStatusViewProps {
  /**
   * The ready state is excluded by type, so the caller must check for it first, as `PdfViewer`
   * does.
   */
  state: Exclude<PdfLoaderState, { status: 'ready' }>;
  onPassword: (password: string) => void;
  download: ViewerDownload | null;
}

const faultKeys = { damaged: 'pdf_viewer_damaged', missing: 'pdf_viewer_missing', unknown: 'pdf_viewer_error' };

/** Shown instead of the document while it is loading, needs a password or has failed. */
export function PdfStatusView({ state, onPassword, download }: PdfStatusViewProps) {
  if (state.status === 'password') return <PdfPasswordForm retry={state.retry} onSubmit={onPassword} />;
  if (state.status === 'error') {
    return (
      <div className={styles.face} role="alert">
        <Icon icon={FileX} size={32} strokeWidth={1.5} />
        <p>{translator.__(faultKeys[state.fault])}</p>
        <DownloadButton download={download} />
      </div>
    );
  }
  // A share from 0 to 1. Any other status and a missing progress both end up as 0, which shows the
  // text without a number. A progress of 0.426 is shown as 43%.
  const share = (state.status === 'loading' && state.progress) || 0;
  return (
    <div className={styles.face} role="status">
      <Spinner size={32} />
      <p>
        {translator.__('pdf_viewer_loading')}
        {share > 0 && ` ${Math.round(share * 100)}%`}
      </p>
    </div>
  );
}
