/*
 * Provides the cancel and retry buttons that the capture cards share. Both wrap CardButton, so the
 * cards supply only the click handler and, for a retry, the failed entry.
 */
import { CloudAlert } from 'lucide-react';
import { translateFormat } from '../../../foundation/text/translateFormat';
import { translator } from '../../../foundation/text/translator';
import { recorderUploadFailureText } from '../../../recorder/library/RecorderUploadStatus';
import type { UploadEntry } from '../../../recorder/recorderSlice';
import { CardButton } from './CaptureCard';

export const CancelUploadButton = ({ onClick }: { onClick: () => void }) => (
  <CardButton label="recorder_upload_cancel" onClick={onClick} />
);

interface RetryProps {
  /** The failed upload. Undefined when no upload has failed. */
  entry?: UploadEntry;
  disabled?: boolean;
  onClick: () => void;
}

export function RetryUploadButton({ entry, ...rest }: RetryProps) {
  const label = translator.__('recorder_upload_failed');
  // Without an entry the tip stays undefined. With one, it joins the label for a failed upload and
  // the reason for this failure.
  const tip = entry && translateFormat('label_value', { label, value: recorderUploadFailureText(entry) });
  return <CardButton icon={CloudAlert} label="recorder_upload_retry" tip={tip} {...rest} />;
}
