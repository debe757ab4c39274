import { PdfViewer } from '../../media/pdf/PdfViewer';
import { usePdfDocument } from '../../media/pdf/usePdfDocument';

/** Shows a PDF from the drive, without caching the file on this device. */
export function PdfPreview({ url, name }: { url: string; name: string }) {
  const { state, submitPassword } = usePdfDocument({ url, fallbackUrl: '', fileId: '' });
  return <PdfViewer state={state} onPassword={submitPassword} title={name} download={null} />;
}
