/*
 * Shows one action item as a list row, and replaces it with an editor or adds a delete question
 * when the user asks for it. The `mode` state decides which of these is visible, and `rest` leads
 * back to the plain row from both. The row never changes the item itself: it calls the callbacks
 * from its props and shows whatever `item` it gets next. A missing callback takes away the
 * matching control.
 */
import { Button, Checkbox } from '@mantine/core';
import { CalendarDays, Pencil, SquareCheck, Trash2 } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { cutText } from '../../../common/cutText';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import type { ActionItemChanges, NotepadActionItem } from '../records/actionItemRecords';
import type { ShareCandidate } from '../records/sharingRecords';
import { ActionItemEditor } from './ActionItemEditor';
import styles from './ActionItems.module.css';
import { taskPillLabel } from './taskPillLabel';
import { isItemUnfinished } from './unfinishedItems';

interface ActionItemRowProps {
  meetingId: Id;
  item: NotepadActionItem;
  /** True when somebody else has deleted the item while the user is editing it here. */
  isGone?: boolean;
  /**
   * Receives the wanted state, not the current one. When undefined, the checkbox is disabled and a
   * click on the text does nothing.
   */
  onToggle?: (done: boolean) => void;
  /** False while offline. The Edit button is then hidden, but an item that is already being edited stays open. */
  isOnline: boolean;
  /** Undefined when the user isn't allowed to change the item. `onSave` and `onDelete` resolve to true on success. */
  onSave?: (changes: ActionItemChanges) => Promise<boolean>;
  /**
   * Undefined hides the Delete button, and also an open delete question.
   */
  onDelete?: () => Promise<boolean>;
  onSearchPeople: (query: string) => Promise<readonly ShareCandidate[]>;
  currentUserId: string | number | null | undefined;
}

/**
 * `||` instead of `??` also skips empty strings: without initials the start of the name is used,
 * and without a name the question mark.
 */
const initialsOf = ({ initials, name }: NonNullable<NotepadActionItem['assignee']>) =>
  initials || cutText(name ?? '', 2).toUpperCase() || '?';

function ItemFacts({ item, currentUserId }: Pick<ActionItemRowProps, 'item' | 'currentUserId'>) {
  const { assignee, due_label: due } = item;
  const pill = taskPillLabel(item, currentUserId);
  // Avoids an empty block below the text when there is nothing to show.
  if (!assignee && !due && !pill) return null;
  return (
    <div className={styles.facts}>
      {assignee && (
        <span className={styles.fact}>
          <span
            className={styles.initials}
            style={{ background: assignee.color }}
            title={assignee.name}
            aria-hidden="true"
          >
            {initialsOf(assignee)}
          </span>
          <span dir="auto">{assignee.name}</span>
        </span>
      )}
      {assignee && due && <span aria-hidden="true">·</span>}
      {due && (
        <span className={styles.fact}>
          <Icon icon={CalendarDays} size={12} />
          {due}
        </span>
      )}
      {pill && (
        <span className={styles.pill}>
          <Icon icon={SquareCheck} size={12} />
          {pill}
        </span>
      )}
    </div>
  );
}

/**
 * Asks for confirmation inside the row. `onDelete` has to report a failure by resolving to false,
 * because only then does the question close and the row get its buttons back.
 */
function DeleteQuestion({ onDelete, onClose }: { onDelete: () => Promise<boolean>; onClose: () => void }) {
  const [isBusy, setBusy] = useState(false);
  const cancel = useRef<HTMLButtonElement>(null);
  // Focuses Cancel, not Delete, so pressing Enter right after opening the question deletes
  // nothing. The button that opened the question is gone by now.
  useEffect(() => cancel.current?.focus(), []);
  async function confirm(): Promise<void> {
    // Never set back to false, because the question disappears after success and after failure.
    setBusy(true);
    // If the deletion succeeds, this question disappears together with its item.
    if (!(await onDelete())) onClose();
  }
  return (
    <div className={styles.question} role="alert">
      <span>{translator.__('ai_notepad_delete_action_item_confirm')}</span>
      <Button size="xs" color="red" disabled={isBusy} onClick={onSingleClick(() => void confirm())}>
        {translator.__('ai_notepad_delete')}
      </Button>
      <Button ref={cancel} size="xs" variant="default" disabled={isBusy} onClick={onClose}>
        {translator.__('ai_notepad_cancel')}
      </Button>
    </div>
  );
}

export function ActionItemRow(props: ActionItemRowProps) {
  const {
    meetingId,
    item,
    isOnline,
    onToggle,
    onSave,
    onDelete,
    onSearchPeople,
    currentUserId,
    isGone = false,
  } = props;
  // Read only when the row mounts. An item with unsaved text therefore opens in the editor again
  // after the user has left the note and come back.
  const [mode, setMode] = useState<'shown' | 'edited' | 'deleted'>(() =>
    isItemUnfinished(item.id) ? 'edited' : 'shown',
  );
  const { text = '', done = false, assignee } = item;
  // Used only in the labels of the checkbox and the buttons. The visible text stays as it is, even
  // if it is blank.
  const name = text.trim() || translator.__('ai_notepad_action_item_fallback');
  const row = useRef<HTMLLIElement>(null);
  // Leaves the editor or the delete question. The timer lets React remove the old content first:
  // when a focused element is removed, `document.body` becomes the active element, which is what
  // the check looks for.
  const rest = () => {
    setMode('shown');
    // Moves the keyboard focus to the checkbox, because the focused field or button is about to disappear. If the user
    // has focused something else, the focus stays there.
    setTimeout(() => document.activeElement === document.body && row.current?.querySelector('input')?.focus(), 0);
  };

  // If `onSave` goes away during editing, the plain row is shown, but `mode` stays 'edited', so
  // the editor returns together with `onSave`.
  if (mode === 'edited' && onSave) {
    // The ID is passed on as a string because the editor compares IDs with `!==` and stores picked
    // people with string IDs. With the number 7, picking the same person again as '7' would count
    // as a change. The `== null` check below covers null and undefined, but keeps an ID of 0.
    const assigneeId = assignee?.user_id ?? assignee?.id;
    return (
      <li ref={row}>
        <ActionItemEditor
          place={item.id}
          initial={{
            title: text,
            dueDate: item.due_date?.slice(0, 10) ?? '',
            assignee: assigneeId == null ? null : { id: String(assigneeId), name: assignee?.name },
          }}
          changed={{ meetingId: String(meetingId), item }}
          onSearchPeople={onSearchPeople}
          onSave={async (changes) => {
            const isSaved = await onSave(changes);
            // Closes the editor only after a successful save. After a failure it stays open with
            // the user's text.
            if (isSaved) rest();
            // The editor needs this result too: it discards its stored text only on true.
            // Otherwise the row would open in the editor again the next time it mounts.
            return isSaved;
          }}
          onCancel={rest}
        />
        {isGone && (
          <p className={styles.gone} role="status">
            {translator.__('ai_notepad_action_item_gone')}
          </p>
        )}
      </li>
    );
  }
  // Has to come after the editor branch, so that a deleted item stays visible while it is being
  // edited. Once the user cancels or saves, the row disappears.
  if (isGone) return null;
  // Both labels contain the item's text, so that screen reader users can tell the buttons of
  // different rows apart.
  const editLabel = translateFormat('ai_notepad_edit_action_item', { item: name });
  const deleteLabel = translateFormat('ai_notepad_delete_action_item', { item: name });
  // A click on the text toggles the item only if no text is selected. Otherwise, selecting words
  // with the mouse would tick the item. The buttons are hidden while the delete question is open.
  return (
    <li ref={row} className={styles.item} data-done={done || undefined} data-testid="action-item">
      <Checkbox
        size="xs"
        className={styles.box}
        checked={done}
        disabled={!onToggle}
        aria-label={translateFormat(done ? 'ai_notepad_mark_as_not_done' : 'ai_notepad_mark_as_done', { item: name })}
        onChange={({ currentTarget }) => onToggle?.(currentTarget.checked)}
      />
      <div className={styles.words}>
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: keyboard users tick the checkbox before this text */}
        <p dir="auto" onClick={() => getSelection()?.isCollapsed !== false && onToggle?.(!done)}>
          {text}
        </p>
        <ItemFacts item={item} currentUserId={currentUserId} />
        {mode === 'deleted' && onDelete && <DeleteQuestion onDelete={onDelete} onClose={rest} />}
      </div>
      {mode === 'shown' && (
        <span className={styles.tools}>
          {onSave && isOnline && (
            <button
              type="button"
              className={`${controls.iconButton} ${controls.small}`}
              title={translator.__('ai_notepad_edit')}
              aria-label={editLabel}
              onClick={() => setMode('edited')}
            >
              <Icon icon={Pencil} size={14} />
            </button>
          )}
          {onDelete && (
            <button
              type="button"
              className={`${controls.iconButton} ${controls.small}`}
              title={translator.__('ai_notepad_delete')}
              aria-label={deleteLabel}
              onClick={() => setMode('deleted')}
            >
              <Icon icon={Trash2} size={14} />
            </button>
          )}
        </span>
      )}
    </li>
  );
}
