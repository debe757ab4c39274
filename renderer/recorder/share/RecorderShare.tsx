import { Modal } from '@mantine/core';
import { RecorderShareView } from './RecorderShareView';
import styles from './share.module.css';

interface RecorderShareProps {
  /** Null: closed. */
  recordingId: number | null;
  onClose: () => void;
}

/** Decides who can see a recording. The viewer may stay open beneath. */
export function RecorderShare({ recordingId, onClose }: RecorderShareProps) {
  return (
    <Modal.Root
      opened={recordingId !== null}
      size={560}
      centered
      classNames={{ content: styles.dialog }}
      onClose={onClose}
    >
      <Modal.Overlay />
      <Modal.Content>
        {recordingId !== null && <RecorderShareView key={recordingId} recordingId={recordingId} onClose={onClose} />}
      </Modal.Content>
    </Modal.Root>
  );
}
