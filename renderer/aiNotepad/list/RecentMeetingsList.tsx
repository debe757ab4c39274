import { Button, VisuallyHidden } from '@mantine/core';
import {
  Calendar,
  CalendarRange,
  CloudUpload,
  History,
  type LucideIcon,
  Pin,
  SearchX,
  StickyNote,
  Sun,
} from 'lucide-react';
import { type DragEvent, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { afterPaint } from '../../foundation/afterPaint';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { MoreRows } from '../../foundation/controls/MoreRows';
import { Spinner } from '../../foundation/controls/Spinner';
import { DateTime } from '../../foundation/dates/DateTime';
import { useStableRows } from '../../foundation/inputGuard/useStableRows';
import { blockTyping } from '../../foundation/inputGuard/writing';
import { FoundCount } from '../../foundation/searching/FoundCount';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import type { MenuAnchor } from '../navigation/menuAnchors';
import { isFileDrag } from '../navigation/noteDrag';
import type { NotepadMeeting } from '../records/meetingRecords';
import { searchTokensOf } from '../search/noteSearch';
import { type EmptyScope, emptyStateText } from './emptyStateText';
import { groupMeetings, type MeetingGroup } from './groupMeetings';
import {
  currentNoteId,
  isLayoutUnchanged,
  layOutList,
  noteWithId,
  type PositionedGroup,
  rowWithId,
} from './listLayout';
import type { ListSort } from './listViewStorage';
import { MeetingRow, type MeetingRowProps } from './MeetingRow';
import { isFoundBelowTitle } from './meetingSearchMatch';
import styles from './RecentMeetingsList.module.css';
import { RowTooltip } from './RowTooltip';
import { revealRow, useMeetingRowKeys } from './useMeetingRowKeys';
import { useVisibleRows, type VisibleRange } from './useVisibleRows';

interface RecentMeetingsListProps {
  meetings: readonly NotepadMeeting[];
  isLoading?: boolean;
  error?: string | null;
  hasMore?: boolean;
  page?: number;
  selectedId?: Id | null;
  /** Identifies the list. When another list is shown, it begins at its top. */
  place?: string;
  emptyScope?: EmptyScope;
  /** Search text without spaces around it. */
  searchQuery?: string;
  /** True while the server is still searching. */
  searchPending?: boolean;
  sort?: ListSort;
  rowsDraggable?: boolean;
  renamingId?: Id | null;
  /** IDs of the notes that are being deleted or restored. */
  leavingIds?: readonly string[];
  menuNoteId?: Id | null;
  /** ID of the note for which the user is choosing another notebook. */
  movedNoteId?: Id | null;
  dropHint?: string;
  loadMeetings: (page: number) => void;
  onSelectMeeting: (id: Id) => void;
  onClearSearch?: () => void;
  onRowContextMenu: (note: NotepadMeeting, anchor: MenuAnchor) => void;
  onDeleteRow?: (note: NotepadMeeting) => void;
  onRenameRow?: (note: NotepadMeeting) => void;
  onRenameCommit: (note: NotepadMeeting, title: string) => void;
  onRenameCancel: () => void;
  onReadAhead?: (ids: Id[]) => void;
  onDropFiles?: (files: File[]) => void;
}

/** Pixels. The next page is loaded when the end of the list is this close. */
const MORE_MARGIN = 300;

const groupIcons: Record<MeetingGroup['kind'], LucideIcon> = {
  pinned: Pin,
  today: Sun,
  yesterday: History,
  week: CalendarRange,
  month: Calendar,
  rest: Calendar,
};

const idText = (id: Id | null | undefined) => (id == null ? null : String(id));

interface GroupProps {
  laid: PositionedGroup;
  seen: VisibleRange;
  /**
   * Indexes of rows that are rendered even outside the visible part, such as the row with the keyboard focus. Counted
   * across all groups.
   */
  kept: readonly number[];
  isByTitle: boolean;
  drawRow: (
    note: NotepadMeeting,
    place: Pick<MeetingRowProps, 'top' | 'height' | 'place' | 'count'>,
  ) => React.ReactNode;
}

function Group({ laid, seen, kept, isByTitle, drawRow }: GroupProps) {
  const { group, rowsBefore, top, height, topOf } = laid;
  const headingId = `ai-note-group-${group.key}`;
  const count = group.meetings.length;
  const isSeen = top < seen.to && top + height > seen.from;
  const isKept = kept.some((place) => place >= rowsBefore && place < rowsBefore + count);
  if (!isSeen && !isKept) return null;
  const rowsTop = topOf(0);
  const rows = group.meetings.flatMap((note, at) => {
    const rowTop = topOf(at);
    const rowEnd = topOf(at + 1);
    const isNear = (rowTop < seen.to && rowEnd > seen.from) || kept.includes(rowsBefore + at);
    return isNear ? drawRow(note, { top: rowTop - rowsTop, height: rowEnd - rowTop, place: at + 1, count }) : [];
  });
  return (
    <section className={styles.group} style={{ top, height }}>
      {group.label !== null && (
        <h3 id={headingId} className={`${controls.panelHeading} ${styles.heading}`}>
          <Icon icon={isByTitle && group.kind === 'rest' ? StickyNote : groupIcons[group.kind]} size={14} />
          {group.label}
        </h3>
      )}
      <ul
        className={styles.rows}
        style={{ height: top + height - rowsTop }}
        aria-keyshortcuts="ArrowUp ArrowDown Enter Delete F2 Shift+F10"
        {...(group.label === null
          ? { 'aria-label': translator.__('ai_notepad_recent_meetings_list_aria') }
          : { 'aria-labelledby': headingId })}
      >
        {rows}
      </ul>
    </section>
  );
}

function Placeholders() {
  return (
    <div className={styles.placeholders} role="status">
      <VisuallyHidden>{translator.__('ai_notepad_loading_meetings')}</VisuallyHidden>
      {[62, 78, 48, 70, 55].map((width) => (
        <span key={width} style={{ width: `${width}%` }} />
      ))}
    </div>
  );
}

const Waiting = ({ text }: { text: string }) => (
  <p className={styles.waiting}>
    <Spinner size={14} />
    {translator.__(text)}
  </p>
);

/**
 * ID of the note to which the list has last scrolled. It is remembered while the user visits a chat, so that the list
 * doesn't scroll to the same note again.
 */
let revealedId: string | null = null;
atSessionEnd(() => {
  revealedId = null;
});

/** The list of notes. There may be thousands, so only the visible rows are rendered. */
export function RecentMeetingsList(props: RecentMeetingsListProps) {
  const {
    meetings,
    isLoading = false,
    error = null,
    hasMore = false,
    page = 1,
    emptyScope = {},
    sort = 'edited',
  } = props;
  const {
    searchQuery = '',
    searchPending = false,
    onSelectMeeting,
    onRowContextMenu,
    onReadAhead,
    onDropFiles,
  } = props;
  const { onRenameCommit, onRenameCancel } = props;
  const list = useRef<HTMLDivElement>(null);
  const selectedId = idText(props.selectedId);
  const isGrouped = !searchQuery && emptyScope.view !== 'trash';
  // The headings depend on the current day, for example "Today".
  const today = new DateTime().showDate();

  // biome-ignore lint/correctness/useExhaustiveDependencies: groupMeetings reads the day from the clock
  const latest = useMemo(() => {
    const terms = searchTokensOf(searchQuery);
    const isFoundBelow = (note: NotepadMeeting) => isFoundBelowTitle(note, searchQuery, terms);
    return layOutList(groupMeetings(meetings, { sort, grouped: isGrouped }), terms.length > 0 ? isFoundBelow : null);
  }, [meetings, sort, isGrouped, searchQuery, today]);
  const select = useCallback(({ id }: NotepadMeeting) => onSelectMeeting(id), [onSelectMeeting]);
  const layout = useStableRows({
    latest,
    isStill: isLayoutUnchanged,
    choice: `${props.place} ${searchQuery} ${sort}`,
    openGone(row) {
      // The clicked row no longer exists, but its note may have a new row, for example after receiving its ID from the
      // server.
      const note = noteWithId(latest, currentNoteId(row.dataset.noteRow ?? ''));
      if (note) select(note);
      else blockTyping();
    },
  });
  const newest = useMemo(
    () => (layout === latest ? null : new Map(meetings.map((note) => [String(note.id), note]))),
    [layout, latest, meetings],
  );
  const seen = useVisibleRows(list, layout, `${props.place} ${searchQuery}`);
  const { tabStop, focusRow, rowsProps } = useMeetingRowKeys({
    list,
    layout,
    selectedId,
    movedId: idText(props.movedNoteId),
    onSelect: select,
    onOpenMenu: onRowContextMenu,
    onDelete: props.onDeleteRow,
    onRename: props.onRenameRow,
    onReadAhead,
  });

  // Scrolls to each selected note only once. Otherwise, the list would jump back to the note when the user scrolls on
  // or searches.
  useLayoutEffect(() => {
    const isUnknown = selectedId !== null && !rowWithId(layout, selectedId);
    if (selectedId === revealedId || isUnknown) return undefined;
    revealedId = selectedId;
    if (selectedId === null) return undefined;
    // Scrolls after the next paint, because measuring the list would delay showing the note.
    return afterPaint(() => revealRow(list.current, layout, selectedId));
  }, [selectedId, layout]);

  const focusAfterRename = useRef(focusRow);
  focusAfterRename.current = focusRow;
  const onRenameEnd = useCallback(
    (note: NotepadMeeting, title: string | null, byKey: boolean) => {
      if (title === null) onRenameCancel();
      else onRenameCommit(note, title);
      if (byKey) focusAfterRename.current(String(note.id));
    },
    [onRenameCancel, onRenameCommit],
  );

  const [isDropTarget, setDropTarget] = useState(false);
  const takesDrop = (event: DragEvent) => onDropFiles !== undefined && isFileDrag(event);
  const drops = {
    onDragOver(event: DragEvent) {
      if (!takesDrop(event)) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = 'copy';
      setDropTarget(true);
    },
    onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
      if (!currentTarget.contains(relatedTarget as Node | null)) setDropTarget(false);
    },
    onDrop(event: DragEvent) {
      if (!takesDrop(event)) return;
      event.preventDefault();
      setDropTarget(false);
      const files = [...event.dataTransfer.files];
      if (files.length) onDropFiles?.(files);
    },
  };

  const kept = [tabStop, idText(props.renamingId)].flatMap((id) => (id === null ? [] : layout.ids.indexOf(id)));
  const loadMore = () => props.loadMeetings(page + 1);
  // Without IntersectionObserver, the app can't load more notes when the user reaches the end of the list, so there is
  // a button.
  const isButtonNeeded = typeof IntersectionObserver === 'undefined';
  const isEmpty = meetings.length === 0;
  const isWaiting = isEmpty && isLoading;
  const drawRow: GroupProps['drawRow'] = (laid, place) => {
    // While the mouse pointer is moving, the rows stay in place: a deleted note leaves an empty space, and a note keeps
    // its old status, because a new one could change the height of its row.
    const known = newest?.get(currentNoteId(laid.id));
    // A new note may have two rows for a moment, one with its local ID and one with the server's. Only one of them is
    // shown.
    const isTwin = known && String(laid.id) !== currentNoteId(laid.id) && layout.ids.includes(currentNoteId(laid.id));
    if (newest && (!known || isTwin)) return null;
    const note = known ? { ...known, status: laid.status } : laid;
    const id = String(note.id);
    return (
      <MeetingRow
        key={id}
        note={note}
        sort={sort}
        searchQuery={searchQuery}
        isGrouped={isGrouped}
        isSelected={id === selectedId}
        isTabStop={id === tabStop}
        isMenuOpen={id === idText(props.menuNoteId)}
        isRenaming={id === idText(props.renamingId)}
        isLeaving={props.leavingIds?.includes(id) === true}
        isDraggable={props.rowsDraggable === true}
        onSelect={select}
        onOpenMenu={onRowContextMenu}
        onRenameEnd={onRenameEnd}
        {...place}
      />
    );
  };

  return (
    <div className={styles.frame} {...drops}>
      <FoundCount
        search={searchQuery}
        count={isLoading || searchPending || error ? null : meetings.length}
        hasMore={hasMore}
      />
      <div ref={list} className={styles.list} data-testid="notepad-list" data-moving-rows="" {...rowsProps}>
        {isWaiting && <Placeholders />}
        {!isEmpty && error && (
          <p className={styles.failed} role="alert">
            {translator.__('ai_notepad_list_load_failed')}{' '}
            <button type="button" className={controls.link} onClick={() => props.loadMeetings(1)}>
              {translator.__('ai_notepad_retry')}
            </button>
          </p>
        )}
        {isEmpty && !isWaiting && error && (
          <ListPlaceholder
            state="failed"
            text={translator.__('ai_notepad_list_load_failed')}
            onRetry={() => props.loadMeetings(1)}
          />
        )}
        {isEmpty && !isWaiting && !error && searchPending && <Waiting text="ai_notepad_search_all_notes" />}
        {isEmpty && !isWaiting && !error && !searchPending && (
          <>
            <ListPlaceholder
              state="empty"
              icon={searchQuery ? SearchX : StickyNote}
              text={emptyStateText(emptyScope)}
            />
            {searchQuery && props.onClearSearch && (
              <Button className={styles.button} size="xs" variant="default" onClick={props.onClearSearch}>
                {translator.__('ai_notepad_clear_search')}
              </Button>
            )}
          </>
        )}
        {!isEmpty && (
          <div className={styles.groups} style={{ height: layout.height }}>
            {layout.groups.map((laid) => (
              <Group
                key={laid.group.key}
                laid={laid}
                seen={seen}
                kept={kept}
                isByTitle={sort === 'title'}
                drawRow={drawRow}
              />
            ))}
          </div>
        )}
        {!isEmpty && hasMore && !isLoading && !error && !isButtonNeeded && (
          <MoreRows key={`${page} ${meetings.length}`} margin={MORE_MARGIN} onNear={loadMore} />
        )}
        {!isEmpty && hasMore && !isLoading && isButtonNeeded && (
          <Button className={styles.button} size="xs" variant="default" onClick={loadMore}>
            {translator.__('ai_notepad_load_more')}
          </Button>
        )}
        {!isEmpty && searchPending && !isLoading && <Waiting text="ai_notepad_search_all_notes" />}
        {!isEmpty && isLoading && <Waiting text="ai_notepad_loading" />}
      </div>
      <RowTooltip
        list={list}
        noteOf={(id) => noteWithId(layout, id)}
        sort={sort}
        onRest={(id) => onReadAhead?.([id])}
      />
      {isDropTarget && (
        <div className={styles.drop}>
          <Icon icon={CloudUpload} size={32} strokeWidth={1.5} />
          {props.dropHint ?? translator.__('ai_notepad_drop_to_upload')}
        </div>
      )}
    </div>
  );
}
