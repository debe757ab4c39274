import '@mantine/core/styles.layer.css';
import '@mantine/notifications/styles.layer.css';
import { Notifications } from '@mantine/notifications';
import { NoteWindowRoot } from '../aiNotepad/noteWindow/NoteWindowRoot';
import { ToolkitProvider } from '../foundation/theme/ToolkitProvider';
import { ConfirmDialogHost } from './modals/ConfirmDialogHost';
import { ModalHost } from './modals/ModalHost';

/** The page of a note's own window, with what may open above it. */
export const NoteWindowApp = ({ noteId }: { noteId: string }) => (
  <ToolkitProvider>
    <NoteWindowRoot noteId={noteId} />
    <Notifications limit={2} />
    <ConfirmDialogHost />
    <ModalHost />
  </ToolkitProvider>
);
