/*
 * Shows the user's action items in three tabs, filtered and sorted by due date. The parent owns
 * the items and the filter: a tab click only reports the chosen filter, and the new rows come with
 * the next props. Loading and failure replace the whole view only while there are no items.
 * Otherwise the rows stay visible, with an alert above them if the refresh failed.
 */
import { Alert, Tabs, VisuallyHidden } from '@mantine/core';
import { CircleCheckBig } from 'lucide-react';
import { useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { Spinner } from '../../foundation/controls/Spinner';
import { useGoneRow } from '../../foundation/controls/useGoneRow';
import { useRetryAfterOutage } from '../../foundation/session/useRetryAfterOutage';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadActionItem } from '../records/actionItemRecords';
import type { MyActionItemsState } from '../state/contentState';
import { MyActionItemRow } from './MyActionItemRow';
import styles from './MyActionItems.module.css';

type Filter = MyActionItemsState['filter'];

interface MyActionItemsListProps {
  items: readonly NotepadActionItem[];
  /** Returns the title of a note, for action items that don't contain it. */
  titleOf: (meetingId: Id) => string | undefined;
  loading: boolean;
  loaded?: boolean;
  error: string | null;
  filter: Filter;
  /**
   * Compared with the item IDs as text, so that 5 and '5' match.
   */
  activeItemId?: Id | null;
  /**
   * Used by the failure placeholder, by the link in the alert and by the automatic retry after an
   * outage.
   */
  onRetry: () => void;
  onNavigateToMeeting: (meetingId: Id, itemId: Id) => void;
  onToggleDone: (meetingId: Id, itemId: Id, done: boolean) => void;
  onFilterChange: (filter: Filter) => void;
}

/**
 * The order here is the order of the tabs. `label` and `empty` are translation keys, which are
 * translated while rendering.
 */
const tabs: ReadonlyArray<{ key: Filter; label: string; empty: string }> = [
  { key: 'pending', label: 'ai_notepad_filter_pending', empty: 'ai_notepad_no_pending_items' },
  { key: 'completed', label: 'ai_notepad_filter_completed', empty: 'ai_notepad_no_completed_items' },
  { key: 'all', label: 'ai_notepad_filter_all', empty: 'ai_notepad_no_assigned_items' },
];

/**
 * Used for the rows and also for the count in each tab, so the two can't disagree. An item without
 * a `done` value counts as pending.
 */
const belongsTo: Record<Filter, (item: NotepadActionItem) => boolean> = {
  pending: ({ done }) => !done,
  completed: ({ done }) => done === true,
  all: () => true,
};

/** Sorts by due date. Items without a due date come last, in their old order. */
function compareDue({ due_at: one }: NotepadActionItem, { due_at: other }: NotepadActionItem): number {
  // With a date only on the first item, this is 0 - 1 = -1, so that item comes first. With no date
  // on either, it is 0, and the stable sort keeps their order.
  if (!one || !other) return Number(!one) - Number(!other);
  // Equal dates give 0 and also keep their order.
  return one < other ? -1 : Number(one > other);
}

/**
 * Finds a row by the attribute that `MyActionItemRow` sets. Escaping keeps a quote or backslash in
 * an ID from breaking the selector.
 */
const rowWith = (list: HTMLElement, id: string) =>
  list.querySelector<HTMLElement>(`[data-action-item="${CSS.escape(id)}"]`);

export function MyActionItemsList(props: MyActionItemsListProps) {
  const {
    items,
    titleOf,
    loading,
    loaded = false,
    error,
    filter,
    activeItemId = null,
    onRetry,
    onFilterChange,
  } = props;
  // Both calls return new arrays, so the `items` of the parent keep their order.
  const shown = items.filter(belongsTo[filter]).toSorted(compareDue);
  const list = useRef<HTMLUListElement>(null);
  // A ticked item disappears from the list together with its focused checkbox. The next row then gets the keyboard
  // focus.
  const goneRow = useGoneRow({ keys: shown.map(({ id }) => id), rowOf: rowWith });
  // If loading has failed, tries again after an outage. For an empty list, `ListPlaceholder` below does this.
  useRetryAfterOutage(error && items.length ? onRetry : undefined);

  // The hooks above must stay before these early returns, because React needs the same hooks in
  // each render. This check comes before the one for errors, so a retry after a failed first load
  // shows the spinner and not the old failure.
  if (loading && !loaded && !items.length)
    return (
      <div className={styles.waiting}>
        <Spinner label={translator.__('ai_notepad_loading_action_items')} />
      </div>
    );
  // Without items, the failure also replaces the tabs. With items, the alert in the panel reports
  // it.
  if (error && !items.length)
    return (
      <ListPlaceholder state="failed" text={translator.__('ai_notepad_action_items_load_failed')} onRetry={onRetry} />
    );

  return (
    <Tabs
      id="ai-action-items"
      className={styles.tabs}
      value={filter}
      onChange={(chosen) => chosen && onFilterChange(chosen as Filter)}
    >
      <Tabs.List>
        {tabs.map(({ key, label }) => (
          <Tabs.Tab
            key={key}
            value={key}
            rightSection={<span className={styles.count}>{items.filter(belongsTo[key]).length}</span>}
          >
            {translator.__(label)}
          </Tabs.Tab>
        ))}
      </Tabs.List>
      {/* The key creates a new element for another tab, so that its list starts at the top. */}
      <Tabs.Panel key={filter} value={filter} className={styles.panel}>
        {error && (
          <Alert color="yellow" className={styles.alert}>
            {translator.__('ai_notepad_action_items_refresh_failed')}{' '}
            <button type="button" className={controls.link} onClick={onRetry}>
              {translator.__('ai_notepad_retry')}
            </button>
          </Alert>
        )}
        {shown.length === 0 && (
          <ListPlaceholder
            state={loading && !loaded ? 'loading' : 'empty'}
            icon={CircleCheckBig}
            text={translator.__(tabs.find(({ key }) => key === filter)?.empty ?? '')}
          />
        )}
        <ul
          ref={list}
          className={styles.items}
          onFocus={({ currentTarget, target }) => {
            // The focus can be on the row itself or on a checkbox or button inside it, and
            // `closest` finds the row in both cases. The ID is read back from the attribute, so it
            // is a string.
            const id = target.closest<HTMLElement>('[data-action-item]')?.dataset.actionItem;
            if (id) goneRow.onRowFocus(currentTarget, id);
          }}
          onBlur={goneRow.onBlur}
        >
          {shown.map((item) => (
            <MyActionItemRow
              key={item.id}
              item={item}
              fallbackMeetingTitle={item.meeting_id === undefined ? undefined : titleOf(item.meeting_id)}
              active={String(item.id) === String(activeItemId)}
              onNavigateToMeeting={props.onNavigateToMeeting}
              onToggleDone={props.onToggleDone}
            />
          ))}
        </ul>
        {loading && <VisuallyHidden role="status">{translator.__('ai_notepad_loading_action_items')}</VisuallyHidden>}
      </Tabs.Panel>
    </Tabs>
  );
}
