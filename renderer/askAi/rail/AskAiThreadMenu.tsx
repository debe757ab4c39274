import { Pencil, Pin } from 'lucide-react';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { translator } from '../../foundation/text/translator';
import type { AskAiThread } from '../records/askAiRecords';

interface AskAiThreadMenuProps {
  thread: AskAiThread;
  busy: boolean;
  onRename: (thread: AskAiThread) => void;
  onPin: (thread: AskAiThread) => void;
}

export function AskAiThreadMenu({ thread, busy, onRename, onPin }: AskAiThreadMenuProps) {
  const label = translator.__('ask_ai_thread_options').replace('{title}', () => thread.title ?? '');
  return (
    <ActionsDropdown label={label}>
      <ActionsDropdownItem
        icon={<Pencil size={16} />}
        label={translator.__('ask_ai_thread_rename')}
        disabled={busy}
        onClick={() => onRename(thread)}
      />
      <ActionsDropdownItem
        icon={<Pin size={16} />}
        label={translator.__(thread.pinned ? 'ask_ai_thread_unpin' : 'ask_ai_thread_pin')}
        disabled={busy}
        onClick={() => onPin(thread)}
      />
    </ActionsDropdown>
  );
}
