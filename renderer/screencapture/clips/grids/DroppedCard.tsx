/*
 * Shows one dropped file as a card whose buttons follow its upload state. The capture and its
 * optional upload entry are reduced to one state by localUploadState, and that state picks both
 * the buttons and the status shown inside the card. Clicks go out through the actions object with
 * the capture or its id.
 */
import { Link, X } from 'lucide-react';
import { memo } from 'react';
import { fileNameOf } from '../../../recorder/captureFileTypes';
import { RecorderUploadStatus } from '../../../recorder/library/RecorderUploadStatus';
import type { UploadEntry } from '../../../recorder/recorderSlice';
import type { Recording } from '../../../recorder/service/recorderRecords';
import { type LocalCapture, localUploadState } from '../localCaptures';
import { CaptureCard, CardButton } from './CaptureCard';
import type { CloudActions } from './GridActions';
import { CancelUploadButton, RetryUploadButton } from './UploadButtons';

interface DroppedCardProps {
  capture: LocalCapture;
  upload?: UploadEntry;
  actions: CloudActions;
}

/** A file that was dropped on the panel. Shown until its recording is in the library. */
export const DroppedCard = memo(({ capture, upload, actions }: DroppedCardProps) => {
  const { id, kind, savedPath } = capture;
  const name = capture.title ?? fileNameOf(savedPath);
  // The state function looks entries up by capture ID, so the single entry is wrapped in a map
  // with just that key.
  const state = localUploadState(capture, upload ? { [id]: upload } : {});
  const copyLink = (url: string) => {
    // Only these fields are filled in, hence the cast below. Without an upload entry the link
    // comes from the capture's own cloud data, and the ID becomes -1.
    const recording = {
      id: upload?.recordingId ?? -1,
      kind: kind === 'image' ? 'screenshot' : 'video',
      status: 'ready',
      title: name,
      web_url: url,
    };
    actions.recorder.onCopyLink(recording as Recording);
  };
  const buttons = () => {
    if (state.kind === 'active') return <CancelUploadButton onClick={() => actions.cancelUpload(id)} />;
    if (state.kind === 'uploaded') {
      return <CardButton icon={Link} label="recorder_copy_link" onClick={() => copyLink(state.url)} />;
    }
    // Reached for failed uploads and for captures with no upload, including a cancelled one
    // without a cloud link. Only a failed one passes an entry.
    return (
      <>
        <RetryUploadButton
          entry={state.kind === 'failed' ? state.entry : undefined}
          onClick={() => actions.upload(capture)}
        />
        <CardButton icon={X} label="recorder_drop_dismiss" onClick={() => actions.dismiss(id)} />
      </>
    );
  };
  return (
    <CaptureCard name={name} kind={kind} actions={buttons()}>
      <RecorderUploadStatus status={state} />
    </CaptureCard>
  );
});
