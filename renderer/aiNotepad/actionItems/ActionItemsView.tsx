import { Plus } from 'lucide-react';
import { useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { Icon } from '../../foundation/controls/Icon';
import { log } from '../../foundation/log/log';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import {
  FailedPlaceholder,
  GeneratingPlaceholder,
  OfflinePlaceholder,
  TextPlaceholder,
} from '../detail/artifactPlaceholders';
import type { ActionItemChanges, NotepadActionItem } from '../records/actionItemRecords';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { ShareCandidate } from '../records/sharingRecords';
import type { RealtimeArtifactStatus } from '../state/contentState';
import { ActionItemEditor, beginsItem } from './ActionItemEditor';
import { ActionItemRow } from './ActionItemRow';
import styles from './ActionItems.module.css';
import { TaskOfferPanel } from './TaskOfferPanel';
import { changedItemsOf, newItemKey, unfinishedNewItemKeys } from './unfinishedItems';

export interface ActionItemsViewProps {
  meetingId: Id;
  actionItems: readonly NotepadActionItem[];
  meetingStatus: NotepadMeeting['status'];
  artifactStatus?: RealtimeArtifactStatus;
  onRegenerateArtifact: () => void;
  onToggleItem: (itemId: string, done: boolean) => void;
  isOnline?: boolean;
  canEdit?: boolean;
  /** Callbacks that return `Promise<boolean>` resolve to true on success. */
  onAddItem?: (changes: ActionItemChanges) => Promise<boolean>;
  onEditItem?: (itemId: string, changes: ActionItemChanges) => Promise<boolean>;
  onDeleteItem?: (itemId: string) => Promise<boolean>;
  onSendOffered?: (itemIds: string[], offeredIds: string[]) => Promise<boolean>;
  onDismissOffer?: (offeredIds: string[]) => Promise<boolean>;
  onSearchPeople: (query: string) => Promise<readonly ShareCandidate[]>;
  currentUserId?: string | number | null;
  /** True when the action items are finished while the AI still writes the rest of the note. */
  partReady?: boolean;
}

const fieldsOf = ({ text, due_date: due, assignee }: NotepadActionItem): ActionItemChanges => ({
  title: text,
  ...(due && { due_date: due.slice(0, 10) }),
  ...(assignee && { assignee_user_id: assignee.user_id ?? assignee.id }),
});

export function ActionItemsView(props: ActionItemsViewProps) {
  const { actionItems, meetingStatus, artifactStatus, isOnline = true, canEdit = false, partReady = false } = props;
  const { onAddItem, onEditItem, onDeleteItem, onSendOffered, onDismissOffer, onSearchPeople, currentUserId } = props;
  const newItem = newItemKey(props.meetingId);
  /** Keys of the new items that the user is typing or saving. */
  const [begun, setBegun] = useState(() => unfinishedNewItemKeys(props.meetingId));
  const begin = () => setBegun((places) => [...places, `${newItem} ${Date.now()}`]);
  const end = (ended: string) => setBegun((places) => places.filter((place) => place !== ended));
  const isAdding = begun.length > 0;
  /** True after an item was added. If the user then types, the next item starts. */
  const [hasAdded, setHasAdded] = useState(false);
  const view = useRef<HTMLDivElement>(null);
  const addButton = useRef<HTMLButtonElement>(null);
  const countBefore = useRef(begun.length);
  // The form with the keyboard focus has just closed. `useEffect` could move the focus too late, and the user's next
  // key press would be lost.
  useLayoutEffect(() => {
    const hasEnded = begun.length < countBefore.current;
    countBefore.current = begun.length;
    // Does nothing if the user has focused something else meanwhile.
    if (!hasEnded || document.activeElement !== document.body) return;
    // Focuses the Add button. If another new item is still being edited, for example after a failed save, there is
    // none, so that item gets the focus.
    const next = addButton.current ?? view.current?.querySelector<HTMLElement>('[data-draft]');
    next?.focus({ preventScroll: true });
  }, [begun.length]);
  // If somebody else deletes an item with unsaved changes, it stays visible until the user saves it as a new item or
  // cancels.
  const known = new Set(actionItems.map(({ id }) => id));
  const gone = canEdit && onAddItem ? changedItemsOf(String(props.meetingId)).filter(({ id }) => !known.has(id)) : [];

  if (!isOnline && !actionItems.length && !gone.length && !isAdding)
    return <OfflinePlaceholder text={translator.__('ai_notepad_action_items_offline')} />;
  if (artifactStatus?.status === 'failed')
    return <FailedPlaceholder status={artifactStatus} isOnline={isOnline} onRetry={props.onRegenerateArtifact} />;
  if (!artifactStatus && meetingStatus === 'processing' && !partReady)
    return <GeneratingPlaceholder text={translator.__('ai_notepad_generating_action_items')} />;
  if (artifactStatus && artifactStatus.status !== 'ok')
    log.warn('[MeetingDetail] ActionItemsView: unrecognised artifactStatus', artifactStatus);

  const save = async (item: NotepadActionItem, changes: ActionItemChanges) =>
    (known.has(item.id) ? onEditItem?.(item.id, changes) : onAddItem?.({ ...fieldsOf(item), ...changes })) ?? false;
  const isEditable = canEdit && isOnline;
  const offered = actionItems.filter(({ task_offered: isOffered, task }) => isOffered && !task);
  const hasOffer = isEditable && offered.length > 0;
  const isFormOpen = canEdit && isAdding && onAddItem !== undefined;
  return (
    <div ref={view} className={styles.view}>
      {hasOffer && onSendOffered && onDismissOffer && (
        <TaskOfferPanel
          key={offered.map(({ id }) => id).join()}
          items={offered}
          onSend={onSendOffered}
          onDismiss={onDismissOffer}
        />
      )}
      {actionItems.length || gone.length || isFormOpen ? (
        <ul className={styles.items}>
          {/* If somebody else deletes the item that the user is editing, it comes first. Otherwise React could move its row, and the keyboard focus would be lost. */}
          {[...gone, ...actionItems].map((item) => (
            <ActionItemRow
              key={item.id}
              meetingId={props.meetingId}
              isGone={!known.has(item.id)}
              item={item}
              onToggle={(done) => props.onToggleItem(item.id, done)}
              isOnline={isOnline}
              onSave={canEdit && onEditItem ? (changes) => save(item, changes) : undefined}
              onDelete={isEditable && onDeleteItem ? () => onDeleteItem(item.id) : undefined}
              onSearchPeople={onSearchPeople}
              currentUserId={currentUserId}
            />
          ))}
          {isFormOpen &&
            begun.map((place) => (
              <li key={place}>
                <ActionItemEditor
                  place={place}
                  draft={newItem}
                  onSearchPeople={onSearchPeople}
                  onSave={async (changes) => {
                    const isAdded = await onAddItem(changes);
                    // Renders synchronously. Otherwise the saved form would still receive the next key press.
                    flushSync(() => {
                      if (isAdded) end(place);
                      setHasAdded(isAdded);
                    });
                    return isAdded;
                  }}
                  onCancel={() => {
                    end(place);
                    setHasAdded(false);
                  }}
                  onNext={begin}
                />
              </li>
            ))}
        </ul>
      ) : (
        <TextPlaceholder text={translator.__('ai_notepad_no_action_items')} />
      )}
      {isEditable && onAddItem && !isAdding && (
        <button
          ref={addButton}
          type="button"
          className={styles.add}
          data-draft={hasAdded ? newItem : undefined}
          onKeyDown={(event) => hasAdded && beginsItem(event) && begin()}
          onClick={begin}
        >
          <Icon icon={Plus} size={16} />
          {translator.__('ai_notepad_add_action_item')}
        </button>
      )}
    </div>
  );
}
