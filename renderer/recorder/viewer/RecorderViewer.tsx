import { Modal } from '@mantine/core';
import { useState } from 'react';
import { useLast } from '../../foundation/controls/useLast';
import { useIsTopDialog } from '../../foundation/dialogs/useIsTopDialog';
import type { EditorOpener } from '../dialogs/RecorderDialogs';
import type { RecorderActions } from '../library/RecorderActions';
import { RecorderViewerView } from './RecorderViewerView';
import styles from './viewer.module.css';

interface RecorderViewerProps {
  /** The recording to show. Null closes the viewer. */
  recordingId: number | null;
  actions: RecorderActions;
  annotateFor?: EditorOpener;
  trimFor?: EditorOpener;
  onClose: () => void;
}

export function RecorderViewer({ recordingId, ...props }: RecorderViewerProps) {
  // True when new comments refer to the current position in the video. The choice also applies to the next recording
  // that the user opens.
  const [isAnchored, setAnchored] = useState(true);
  const shownId = useLast(recordingId);
  return (
    <Modal.Root
      opened={recordingId !== null}
      size={1180}
      centered
      classNames={{ content: styles.dialog }}
      closeOnEscape={useIsTopDialog(recordingId !== null)}
      onClose={props.onClose}
    >
      <Modal.Overlay />
      <Modal.Content>
        {shownId !== null && (
          <RecorderViewerView
            key={shownId}
            recordingId={shownId}
            isAnchored={isAnchored}
            onAnchored={setAnchored}
            {...props}
          />
        )}
      </Modal.Content>
    </Modal.Root>
  );
}
