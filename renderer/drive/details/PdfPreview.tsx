import { PdfViewer } from '../../media/pdf/PdfViewer';
import { usePdfDocument } from '../../media/pdf/usePdfDocument';

/** A document of the drive, which the device doesn't keep. */
export function PdfPreview({ url, name }: { url: string; name: string }) {
  const { state, submitPassword } = usePdfDocument({ url, fallbackUrl: '', fileId: '' });
  return <PdfViewer state={state} onPassword={submitPassword} title={name} download={null} />;
}
