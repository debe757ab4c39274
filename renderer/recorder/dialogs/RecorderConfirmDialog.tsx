import { Button, Group, Modal, Text } from '@mantine/core';
import { translator } from '../../foundation/text/translator';

interface RecorderConfirmDialogProps {
  isOpen: boolean;
  title: string;
  body: string;
  confirmLabel: string;
  danger?: boolean;
  busy?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

/** A small question for dialogs that stay open beneath it. */
export function RecorderConfirmDialog(props: RecorderConfirmDialogProps) {
  const { isOpen, title, body, confirmLabel, danger = false, busy = false, onConfirm, onCancel } = props;
  return (
    <Modal
      opened={isOpen}
      size="sm"
      title={title}
      closeButtonProps={{ 'aria-label': translator.__('close_word') }}
      onClose={onCancel}
    >
      <Text size="sm">{body}</Text>
      <Group justify="flex-end" gap="xs" mt="md">
        <Button variant="default" disabled={busy} onClick={onCancel}>
          {translator.__('cancel_word')}
        </Button>
        <Button color={danger ? 'red' : undefined} loading={busy} onClick={onConfirm}>
          {confirmLabel}
        </Button>
      </Group>
    </Modal>
  );
}
