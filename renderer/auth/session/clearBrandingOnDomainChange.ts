import { log } from '../../foundation/log/log';
import { storage } from '../../foundation/session/storage';
import { clearPdfCache } from '../../media/pdf/pdfAttachmentCache';

/** Another tenant must not show itself in the last one's colours, nor find its documents. */
export function clearBrandingOnDomainChange(domain: string): void {
  if (domain === storage.Get('domain')) return;
  storage.Del('brandingData');
  clearPdfCache().catch((failure) => log.error('[PdfViewer/cache]', failure));
}
