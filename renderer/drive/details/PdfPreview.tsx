import { useEffect, useEffectEvent } from 'react';
import { PdfViewer } from '../../media/pdf/PdfViewer';
import { usePdfDocument } from '../../media/pdf/usePdfDocument';

interface PdfPreviewProps {
  url: string;
  name: string;
  /** Called when the PDF can't be loaded, for example because its address has expired after an hour or two. */
  onUnavailable: () => void;
}

/** Shows a PDF from the drive, without caching the file on this device. */
export function PdfPreview({ url, name, onUnavailable }: PdfPreviewProps) {
  const { state, submitPassword } = usePdfDocument({ url, fallbackUrl: '', fileId: '' });
  const isUnavailable = state.status === 'error' && state.fault !== 'damaged';
  const reportUnavailable = useEffectEvent(onUnavailable);
  useEffect(() => {
    if (isUnavailable) reportUnavailable();
  }, [isUnavailable]);
  return <PdfViewer state={state} onPassword={submitPassword} title={name} download={null} />;
}
