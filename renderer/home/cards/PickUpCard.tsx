import type { NotepadActionItem } from '../../aiNotepad/records/actionItemRecords';
import type { Id } from '../../server/endpoints/pathParts';

interface PickUpCardProps {
  items: readonly NotepadActionItem[];
  online: boolean;
  busy: boolean;
  onDone: (item: NotepadActionItem) => void;
  onOpenMeeting: (id: Id) => void;
}

export function PickUpCard(_props: PickUpCardProps) {
  return null;
}
