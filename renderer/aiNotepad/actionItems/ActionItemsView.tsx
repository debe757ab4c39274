import { Plus } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { log } from '../../foundation/log/log';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { FailedFace, GeneratingFace, OfflineFace, QuietFace } from '../detail/artifactFaces';
import type { ActionItemChanges, NotepadActionItem } from '../records/actionItemRecords';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { ShareCandidate } from '../records/sharingRecords';
import type { RealtimeArtifactStatus } from '../state/contentState';
import { ActionItemEditor } from './ActionItemEditor';
import { ActionItemRow } from './ActionItemRow';
import styles from './ActionItems.module.css';
import { changedItemsOf, isItemBegun } from './begunItems';
import { TaskOfferPanel } from './TaskOfferPanel';

export interface ActionItemsViewProps {
  meetingId: Id;
  actionItems: readonly NotepadActionItem[];
  meetingStatus: NotepadMeeting['status'];
  artifactStatus?: RealtimeArtifactStatus;
  onRegenerateArtifact: () => void;
  onToggleItem: (itemId: string, done: boolean) => void;
  isOnline?: boolean;
  canEdit?: boolean;
  /** These resolve with whether it was done. */
  onAddItem?: (changes: ActionItemChanges) => Promise<boolean>;
  onEditItem?: (itemId: string, changes: ActionItemChanges) => Promise<boolean>;
  onDeleteItem?: (itemId: string) => Promise<boolean>;
  onSendOffered?: (itemIds: string[], offeredIds: string[]) => Promise<boolean>;
  onDismissOffer?: (offeredIds: string[]) => Promise<boolean>;
  onSearchPeople: (query: string) => Promise<readonly ShareCandidate[]>;
  currentUserId?: string | number | null;
  /** The action items are there while the rest of the note is still being written. */
  partReady?: boolean;
}

const fieldsOf = ({ text, due_date: due, assignee }: NotepadActionItem): ActionItemChanges => ({
  title: text,
  ...(due && { due_date: due.slice(0, 10) }),
  ...(assignee && { assignee_user_id: assignee.user_id ?? assignee.id }),
});

/** The action items of a note, or what there is to say without them. */
export function ActionItemsView(props: ActionItemsViewProps) {
  const { actionItems, meetingStatus, artifactStatus, isOnline = true, canEdit = false, partReady = false } = props;
  const { onAddItem, onEditItem, onDeleteItem, onSendOffered, onDismissOffer, onSearchPeople, currentUserId } = props;
  const newItem = `new in ${props.meetingId}`;
  const [isAdding, setAdding] = useState(() => isItemBegun(newItem));
  const addButton = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (!isAdding) return undefined;
    return () => {
      // What had the focus in the form has gone with it. Whoever has scrolled on meanwhile stays there.
      if (document.activeElement === document.body) addButton.current?.focus({ preventScroll: true });
    };
  }, [isAdding]);
  // What others delete while it is being edited here stays, until it is saved anew or dropped.
  const known = new Set(actionItems.map(({ id }) => id));
  const gone = canEdit && onAddItem ? changedItemsOf(String(props.meetingId)).filter(({ id }) => !known.has(id)) : [];

  if (!isOnline && !actionItems.length && !gone.length && !isAdding)
    return <OfflineFace text={translator.__('ai_notepad_action_items_offline')} />;
  if (artifactStatus?.status === 'failed')
    return <FailedFace status={artifactStatus} isOnline={isOnline} onRetry={props.onRegenerateArtifact} />;
  if (!artifactStatus && meetingStatus === 'processing' && !partReady)
    return <GeneratingFace text={translator.__('ai_notepad_generating_action_items')} />;
  if (artifactStatus && artifactStatus.status !== 'ok')
    log.warn('[MeetingDetail] ActionItemsView: unrecognised artifactStatus', artifactStatus);

  const save = async (item: NotepadActionItem, changes: ActionItemChanges) =>
    (known.has(item.id) ? onEditItem?.(item.id, changes) : onAddItem?.({ ...fieldsOf(item), ...changes })) ?? false;
  const isEditable = canEdit && isOnline;
  const offered = actionItems.filter(({ task_offered: isOffered, task }) => isOffered && !task);
  const hasOffer = isEditable && offered.length > 0;
  const isFormOpen = canEdit && isAdding && onAddItem !== undefined;
  return (
    <div className={styles.view}>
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
          {/* Those that are gone come first: there they keep the focus. */}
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
          {isFormOpen && (
            <li>
              <ActionItemEditor
                place={newItem}
                onSearchPeople={onSearchPeople}
                onSave={async (changes) => {
                  const isAdded = await onAddItem(changes);
                  if (isAdded) setAdding(false);
                  return isAdded;
                }}
                onCancel={() => setAdding(false)}
              />
            </li>
          )}
        </ul>
      ) : (
        <QuietFace text={translator.__('ai_notepad_no_action_items')} />
      )}
      {isEditable && onAddItem && !isAdding && (
        <button ref={addButton} type="button" className={styles.add} onClick={() => setAdding(true)}>
          <Icon icon={Plus} size={16} />
          {translator.__('ai_notepad_add_action_item')}
        </button>
      )}
    </div>
  );
}
