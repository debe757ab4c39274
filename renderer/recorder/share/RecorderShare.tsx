import { Modal } from '@mantine/core';
import { useState } from 'react';
import { useSelector } from 'react-redux';
import { DiscardChangesDialog } from '../../foundation/controls/DiscardChangesDialog';
import { useLast } from '../../foundation/controls/useLast';
import { useIsTopDialog } from '../../foundation/dialogs/useIsTopDialog';
import { usePendingNameGuard } from '../../foundation/searching/pendingName';
import { selectRecorderSettings } from '../recorderSelectors';
import type { LinkChoices } from './PublicLinkForm';
import { RecorderShareView } from './RecorderShareView';
import styles from './share.module.css';

const USUAL_LIMIT = 30;

interface RecorderShareProps {
  /** The recording that the dialog shows. Null closes the dialog. */
  recordingId: number | null;
  onClose: () => void;
}

/** Lets the user decide who can see a recording. The recording's viewer can be open behind this dialog. */
export function RecorderShare({ recordingId, onClose }: RecorderShareProps) {
  const mostDays = useSelector(selectRecorderSettings)?.publicLinkMaxDays ?? USUAL_LIMIT;
  // Kept while the form for a new link is closed, because the next link usually gets the same settings.
  const [choices, setChoices] = useState<LinkChoices>({ requireEmail: false, allowDownload: false });
  const shownId = useLast(recordingId);
  const { onNamed, close, discardDialogProps } = usePendingNameGuard(onClose, String(recordingId));
  const linkForm = { choices, mostDays, onChoices: setChoices };
  return (
    <Modal.Root
      opened={recordingId !== null}
      size={560}
      centered
      classNames={{ content: styles.dialog }}
      closeOnEscape={useIsTopDialog(recordingId !== null)}
      onClose={close}
    >
      <Modal.Overlay />
      <Modal.Content>
        {shownId !== null && (
          <RecorderShareView
            key={shownId}
            recordingId={shownId}
            linkForm={linkForm}
            onNamed={onNamed}
            onClose={close}
          />
        )}
        <DiscardChangesDialog {...discardDialogProps} />
      </Modal.Content>
    </Modal.Root>
  );
}
