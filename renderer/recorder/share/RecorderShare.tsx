import { Modal } from '@mantine/core';
import { useState } from 'react';
import { useSelector } from 'react-redux';
import { DiscardChangesDialog } from '../../foundation/controls/DiscardChangesDialog';
import { useDiscardGuard } from '../../foundation/controls/useDiscardGuard';
import { useLast } from '../../foundation/controls/useLast';
import { useIsTopDialog } from '../../foundation/dialogs/useIsTopDialog';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { selectRecorderSettings } from '../recorderSelectors';
import type { LinkChoices } from './PublicLinkForm';
import { RecorderShareView } from './RecorderShareView';
import styles from './share.module.css';

const USUAL_LIMIT = 30;

interface RecorderShareProps {
  /** Null: closed. */
  recordingId: number | null;
  onClose: () => void;
}

/** Decides who can see a recording. The viewer may stay open beneath. */
export function RecorderShare({ recordingId, onClose }: RecorderShareProps) {
  const mostDays = useSelector(selectRecorderSettings)?.publicLinkMaxDays ?? USUAL_LIMIT;
  // What one link allows, the next one usually does too.
  const [choices, setChoices] = useState<LinkChoices>({ requireEmail: false, allowDownload: false });
  const shownId = useLast(recordingId);
  const [named, setNamed] = useState('');
  const { requestDiscard, discardDialogProps } = useDiscardGuard(named !== '', {
    message: fillTemplate('chat_person_not_added', { name: named }),
    resetKey: String(recordingId),
  });
  // Whoever has chosen somebody believes that it is done.
  const close = () => requestDiscard(onClose);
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
          <RecorderShareView key={shownId} recordingId={shownId} {...{ linkForm, onNamed: setNamed, onClose: close }} />
        )}
        <DiscardChangesDialog {...discardDialogProps} />
      </Modal.Content>
    </Modal.Root>
  );
}
