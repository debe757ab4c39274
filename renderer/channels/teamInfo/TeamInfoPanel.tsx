/*
 * Draws the side panel with either the members or the shared files of a room. Both kinds go
 * through the same generic rows, which choose between the list and a placeholder and get the
 * drawing of a single row as a function. Two kinds of growth work together: rows that are already
 * loaded are rendered in parts, and further pages are requested through `onLoadMore`. A page is
 * requested when scrolling rests near the end, or after a render if there is hardly anything to
 * scroll. The panel itself loads nothing and holds no list.
 */
import { Plus, Users, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, type UIEvent, useEffect, useRef, useState } from 'react';
import { memberCountLabel } from '../../chats/wording/memberCountLabel';
import { focusComposer } from '../../composer/focus/focusComposer';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { MoreRows } from '../../foundation/controls/MoreRows';
import { Spinner } from '../../foundation/controls/Spinner';
import { useArrowKeys } from '../../foundation/controls/useArrowKeys';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { translator } from '../../foundation/text/translator';
import { debounce } from '../../foundation/utils/timing';
import panelStyles from '../../threads/ThreadPanel.module.css';
import { SharedFileTile } from './SharedFileTile';
import { TeamInfoMemberRow } from './TeamInfoMemberRow';
import styles from './TeamInfoPanel.module.css';
import type { FileEntry, InfoPanelType, MemberEntry } from './teamInfoSlice';

const SCROLL_REST_MS = 100;
/**
 * Distance from the end of the list, in pixels, at which the next page is requested.
 */
const NEAR_END_PX = 200;
/** Number of rows that are rendered at a time. */
const PART = 50;

/**
 * Loading state of one list. `stopPagination` means that no further page is to be requested, and
 * together with an empty list it means that there is nothing to show. `count` is separate from the
 * length of `list`, which may hold only the pages loaded so far.
 */
interface Loadable<Row> {
  list: readonly Row[];
  count: number;
  onProgress: boolean;
  stopPagination: boolean;
  hasFailed: boolean;
}

interface TeamInfoPanelProps {
  type: InfoPanelType;
  members: Loadable<MemberEntry>;
  files: Loadable<FileEntry>;
  isConnected: boolean;
  /** Undefined when the user may not add members. */
  onAddMembers?: () => void;
  onLoadMore: () => void;
  onRetry: () => void;
  onClose: () => void;
}

interface RowsProps<Row> {
  loaded: Loadable<Row>;
  emptyText: string;
  draw: (row: Row, isTabStop: boolean) => ReactNode;
  onRetry: () => void;
}

function FilledRows<Row extends { id: number }>({ loaded: { list, onProgress }, draw }: RowsProps<Row>) {
  // A channel can have thousands of members, so only some rows are rendered at first. More follow when the user scrolls
  // down.
  const [drawn, setDrawn] = useState(PART);
  // With 120 loaded rows, 50 are shown first, then 100. The next step raises `drawn` to 150,
  // `slice` gives all 120, and `MoreRows` disappears until the list grows beyond 150.
  const shown = list.slice(0, drawn);
  // Only rendered rows are given as keys, so the arrow keys can't aim at a row that isn't in the
  // document yet.
  const { isTabStop, listProps } = useArrowKeys<HTMLUListElement>({ keys: shown.map(({ id }) => id) });
  return (
    <>
      <ul className={styles.list} {...listProps}>
        {shown.map((row) => draw(row, isTabStop(row.id)))}
      </ul>
      {drawn < list.length && <MoreRows key={drawn} onNear={() => setDrawn(drawn + PART)} />}
      {onProgress && (
        <div className={styles.more}>
          <Spinner size={20} label={translator.__('please_wait')} />
        </div>
      )}
    </>
  );
}

function Rows<Row extends { id: number }>(props: RowsProps<Row>) {
  const { loaded, emptyText, onRetry } = props;
  // The order of these checks matters. Rows that are already loaded stay visible even if a later
  // page fails, so the failure placeholder with its retry appears only for an empty list.
  if (loaded.list.length > 0) return <FilledRows {...props} />;
  if (loaded.hasFailed) return <ListPlaceholder state="failed" onRetry={onRetry} />;
  // An empty list counts as loading until `stopPagination` is set. So the text for an empty list
  // doesn't flash up before the first answer.
  return loaded.stopPagination ? (
    <ListPlaceholder state="empty" text={emptyText} />
  ) : (
    <ListPlaceholder state="loading" />
  );
}

/** Lists the members or the shared files of the open room. */
export function TeamInfoPanel(props: TeamInfoPanelProps) {
  const { type, members, files, isConnected, onAddMembers, onLoadMore, onRetry, onClose } = props;
  const element = useRef<HTMLElement>(null);
  // Kept in state so that all renders share one debounced function. A new one per render would
  // have its own timer, and a render during scrolling would let several timers run side by side.
  const [afterScrolling] = useState(() => debounce((run: () => void) => run(), SCROLL_REST_MS));
  useReturnFocus(focusComposer);
  // Moves the focus into the panel when it opens, so that Escape reaches `closeByKey` without a
  // click first.
  useEffect(() => element.current?.focus({ preventScroll: true }), []);
  const title = translator.__(type === 'files' ? 'shared_files' : 'members_word');
  const body = useRef<HTMLDivElement>(null);
  // Loads the next page here if the list can hardly be scrolled. Otherwise, scrolling down loads it.
  useEffect(() => {
    // Runs after each render, since new rows, a new page or another type can change the height. A
    // body without a layout has a client height of 0 and is skipped below.
    const { scrollHeight = 0, clientHeight = 0 } = body.current ?? {};
    const { list, onProgress, stopPagination, hasFailed } = type === 'files' ? files : members;
    // Each condition prevents needless requests. Without the check of `hasFailed`, a failed page
    // would be requested again after the next render, over and over. The first page isn't
    // requested here, because the list is still empty then.
    const isWanted = list.length > 0 && !onProgress && !stopPagination && !hasFailed;
    if (isWanted && clientHeight > 0 && scrollHeight - clientHeight <= NEAR_END_PX) onLoadMore();
  });
  const closeByKey = (event: KeyboardEvent<HTMLElement>) => {
    // React passes events from portals up to their parents in the component tree. A key pressed in
    // a menu or dialog outside the panel's DOM must not close the panel, nor must an Escape that
    // something inside has already handled.
    const isInside = event.currentTarget.contains(event.target as Node);
    if (event.key === 'Escape' && isInside && !event.defaultPrevented) onClose();
  };
  // The element is taken out of the event at once, because React clears `currentTarget` after the
  // handler, before the delayed function runs.
  const loadNearEnd = ({ currentTarget: body }: UIEvent<HTMLElement>) =>
    afterScrolling(() => {
      // Measured when the delay is over, not when the event came. With a scroll height of 2000, a
      // client height of 600 and a scroll position of 1250, 150 pixels are left, so the next page
      // is requested.
      if (body.scrollHeight - body.clientHeight - body.scrollTop <= NEAR_END_PX) onLoadMore();
    });
  return (
    <section
      ref={element}
      className={panelStyles.panel}
      aria-label={title}
      tabIndex={-1}
      data-testid="team-info-panel"
      onKeyDown={closeByKey}
    >
      <header className={panelStyles.head}>
        <h2>{title}</h2>
        <button type="button" className={controls.iconButton} title={translator.__('close_word')} onClick={onClose}>
          <Icon icon={X} />
        </button>
      </header>
      <div ref={body} className={panelStyles.body} onScroll={loadNearEnd}>
        {type === 'members' ? (
          <>
            <div className={styles.summary}>
              <Icon icon={Users} size={16} />
              <span>{members.count > 0 ? memberCountLabel(members.count) : '...'}</span>
              {onAddMembers && (
                <button type="button" className={styles.add} onClick={onAddMembers}>
                  <Icon icon={Plus} size={16} />
                  {translator.__('add_members')}
                </button>
              )}
            </div>
            <Rows
              loaded={members}
              emptyText={translator.__('no_results_found')}
              onRetry={onRetry}
              draw={(member, isTabStop) => (
                <TeamInfoMemberRow key={member.id} member={member} isConnected={isConnected} isTabStop={isTabStop} />
              )}
            />
          </>
        ) : (
          <Rows
            loaded={files}
            emptyText={translator.__('team_info_no_files')}
            onRetry={onRetry}
            draw={(file, isTabStop) => <SharedFileTile key={file.id} file={file} isTabStop={isTabStop} />}
          />
        )}
      </div>
    </section>
  );
}
