import { log } from '../../foundation/log/log';
import { storage } from '../../foundation/session/storage';
import { clearPdfCache } from '../../media/pdf/pdfAttachmentCache';

/** Deletes the branding and the cached PDF files of the previous company when the user changes the company. */
export function clearBrandingOnDomainChange(domain: string): void {
  if (domain === storage.Get('domain')) return;
  storage.Del('brandingData');
  clearPdfCache().catch((failure) => log.error('[PdfViewer/cache]', failure));
}
