/*
 * Renders the top of the note list: heading, count, sort menu, search field and the controls that
 * create notes. Values come in through props and choices go out through callbacks; the only state
 * kept here is the text in the search field. That text leaves by two routes: each change goes to
 * onDraftQueryChange, and after a typing pause it goes to onQueryChange. The accepted search text
 * then comes back as the query prop and can overwrite the field. A create action that is refused
 * stays in the menu with its reason.
 */
import { Menu } from '@mantine/core';
import { ArrowDownWideNarrow, ChevronDown, CloudOff, type LucideIcon, MicVocal, SquarePen } from 'lucide-react';
import {
  Fragment,
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useState,
} from 'react';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { SearchField } from '../../foundation/controls/SearchField';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { NavigationToggle } from '../../foundation/places/NavigationToggle';
import { useTypingPause } from '../../foundation/searching/useTypingPause';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { ListSort } from '../list/listViewStorage';
import { type CaptureAction, captureActions, sortOptions } from './listHeaderChoices';
import styles from './NotepadListHeader.module.css';

interface NotepadListHeaderProps {
  title: string;
  isTrash: boolean;
  loadedCount: number;
  hasMore: boolean;
  /**
   * While this is true the count is left out, because loadedCount doesn't describe the list yet.
   */
  firstPagePending?: boolean;
  /** Search text that was sent to the server. */
  query: string;
  sort: ListSort;
  navCollapsed: boolean;
  onToggleNav: () => void;
  onQueryChange: (query: string) => void;
  onDraftQueryChange: (query: string) => void;
  onSortChange: (sort: ListSort) => void;
  onNewNote: () => void;
  onCreateAction: (action: CaptureAction) => void;
  /** Reason why voice notes aren't available, or null. */
  recordDisabledReason: string | null;
  /**
   * Reason why a meeting can't be recorded, or null. Unlike the hint below, it also blocks the
   * menu item.
   */
  recordMeetingDisabledReason: string | null;
  recordMeetingHint: string | null;
  isOnline?: boolean;
  /**
   * Created by the panel and attached to the input here, so that code outside the header can focus
   * the field.
   */
  searchRef: RefObject<HTMLInputElement | null>;
  newNoteKeys?: string | null;
  onSearchFocus?: () => void;
  /** Called when the user presses the down arrow key in the search field. */
  onLeaveSearch: () => void;
}

/**
 * Delay before typed text is sent through onQueryChange. Filtering through onDraftQueryChange
 * doesn't wait for it.
 */
const SEARCH_AFTER_MS = 300;

/**
 * The order of the checks matters. Trash has a fixed text whatever its count. After that, an
 * incomplete list gets no count, because loadedCount would be too low: 50 loaded notes with
 * hasMore set give an empty string, not "50". A complete list with 1 note uses the singular text,
 * and 0 or 2 notes use the text with a number.
 */
function subtitleOf({ isTrash, hasMore, firstPagePending, loadedCount }: NotepadListHeaderProps): string {
  if (isTrash) return translator.__('ai_notepad_trash_subtitle');
  if (hasMore || firstPagePending) return '';
  if (loadedCount === 1) return translator.__('ai_notepad_note_count_one');
  return translateFormat('ai_notepad_note_count', { count: loadedCount });
}

interface CreateItemProps {
  icon: LucideIcon;
  label: string;
  /** Reason why the menu item is disabled. */
  refusal?: string | null;
  hint?: ReactNode;
  keys?: string | null;
  onClick: () => void;
}

/**
 * A non-empty refusal changes the whole item together: it is marked as disabled, shows the reason
 * as its title, keeps the menu open when clicked and has no click handler. The handler has to be
 * removed separately, because the two attributes don't stop clicks. Null, undefined and an empty
 * string all leave the item enabled.
 */
function CreateItem({ icon, label, refusal, hint, keys, onClick }: CreateItemProps) {
  return (
    <Menu.Item
      leftSection={<Icon icon={icon} size={16} />}
      // Not `disabled`, so that the tooltip with the reason still appears.
      data-disabled={refusal ? true : undefined}
      aria-disabled={refusal ? true : undefined}
      closeMenuOnClick={!refusal}
      title={refusal ?? undefined}
      onClick={refusal ? undefined : onSingleClick(onClick)}
    >
      <span className={controls.menuLabel}>
        {translator.__(label)}
        {hint && <small>{hint}</small>}
      </span>
      {keys && <span className={controls.hint}>{keys}</span>}
    </Menu.Item>
  );
}

/**
 * Recording a meeting isn't part of captureActions, so it has its own item. Both that item and the
 * 'record' action appear only in the desktop build; the remaining actions appear in each build.
 */
function CreateMenu(props: NotepadListHeaderProps) {
  const { isOnline = true, newNoteKeys, onNewNote, onCreateAction } = props;
  // Returns the reason to show, or null if the action is allowed. The missing connection is
  // checked first, so an offline user sees that reason for 'record' too if the action needs a
  // connection, even when recordDisabledReason is set.
  const refusalOf = ({ key, needsConnection }: (typeof captureActions)[number]) => {
    if (needsConnection && !isOnline) return translator.__('ai_notepad_offline_action_hint');
    return key === 'record' ? props.recordDisabledReason : null;
  };
  return (
    <ActionsDropdown
      tooltip
      label={translator.__('ai_notepad_capture_and_import')}
      toggleContent={<Icon icon={ChevronDown} size={14} />}
      toggleClassName={styles.moreWays}
    >
      <CreateItem icon={SquarePen} label="ai_notepad_new_note" keys={newNoteKeys} onClick={onNewNote} />
      {isDesktopBuild && (
        <CreateItem
          icon={MicVocal}
          label="ai_notepad_record_meeting"
          refusal={props.recordMeetingDisabledReason}
          hint={props.recordMeetingHint}
          onClick={() => onCreateAction('record_meeting')}
        />
      )}
      {captureActions
        .filter(({ key }) => isDesktopBuild || key !== 'record')
        .map((action) => (
          <Fragment key={action.key}>
            {action.key === 'quick_note' && <Menu.Divider />}
            <CreateItem
              icon={action.icon}
              label={action.label}
              refusal={refusalOf(action)}
              onClick={() => onCreateAction(action.key)}
            />
          </Fragment>
        ))}
    </ActionsDropdown>
  );
}

type ListSearchProps = Pick<
  NotepadListHeaderProps,
  'query' | 'searchRef' | 'onQueryChange' | 'onDraftQueryChange' | 'onLeaveSearch' | 'onSearchFocus'
>;

/**
 * Search field that filters the loaded notes at each key press, and searches on the server when the user stops typing.
 */
function ListSearch({
  query,
  searchRef,
  onQueryChange,
  onDraftQueryChange,
  onLeaveSearch,
  onSearchFocus,
}: ListSearchProps) {
  // The draft is what the field shows. It runs ahead of query while the user is typing.
  const [draft, setDraft] = useState(query);
  // The last query prop that was copied into the draft. It makes it possible to tell a new query
  // from the parent apart from an ordinary render.
  const [known, setKnown] = useState(query);
  // Runs during the render, so that React repeats it before showing an outdated draft. Example:
  // the field shows "budget" and the user selects another notebook, which sets query to ''. Then
  // known is still "budget", the two differ, and the field is emptied. Without setKnown the
  // condition would stay true and the render would loop.
  if (known !== query) {
    setKnown(query);
    setDraft(query);
  }
  const atPause = useTypingPause(SEARCH_AFTER_MS);
  // Effect events call the callbacks of the latest render without being dependencies. A parent
  // that passes a new function on each render therefore doesn't restart the effects below.
  const tellDraft = useEffectEvent(onDraftQueryChange);
  const commit = useEffectEvent(onQueryChange);
  // Also runs on mount, so the parent starts with the same text as the field. React takes what an
  // effect returns as its cleanup, so the callback mustn't return a value.
  useEffect(() => tellDraft(draft), [draft]);
  useEffect(() => {
    // There is nothing to send when the draft equals the query, for example after a commit has
    // come back as the new prop, or when the user has restored the earlier text by hand.
    atPause(draft === query ? undefined : () => commit(draft));
  }, [atPause, draft, query]);

  function onKeyDown(event: KeyboardEvent): void {
    // During text composition, as with Japanese input, the arrow key moves through the suggestions
    // and must not leave the field.
    if (event.key !== 'ArrowDown' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    onLeaveSearch();
  }

  return (
    <SearchField
      inputRef={searchRef}
      value={draft}
      placeholder={translator.__('ai_notepad_search_notes')}
      keyShortcuts="Meta+F Control+F"
      onFocus={onSearchFocus}
      onChange={setDraft}
      onClear={() => {
        // The draft must be set here too: if the query is already '', the prop doesn't change and
        // the copy during the render wouldn't empty the field. The empty query is sent at once,
        // without the typing pause, and the focus goes back to the input so that the user can type
        // again.
        setDraft('');
        onQueryChange('');
        searchRef.current?.focus();
      }}
      onKeyDown={onKeyDown}
    />
  );
}

/** Header of the list of notes: title, sort order, search field and buttons for new notes. */
export function NotepadListHeader(props: NotepadListHeaderProps) {
  const {
    title,
    isTrash,
    sort,
    navCollapsed,
    isOnline = true,
    newNoteKeys,
    onToggleNav,
    onSortChange,
    onNewNote,
  } = props;
  // Serves as the accessible name in both cases, and as the tooltip when there are no keys to
  // show.
  const newNote = translator.__('ai_notepad_new_note');
  return (
    <header className={styles.header}>
      <div className={styles.top}>
        {navCollapsed && (
          <NavigationToggle isShown={false} label={translator.__('ai_notepad_show_nav')} onToggle={onToggleNav} />
        )}
        <div className={styles.names}>
          <h1 title={title} dir="auto">
            {title}
          </h1>
          <p>
            {!isOnline && (
              <span className={styles.offline} title={translator.__('ai_notepad_offline_hint')}>
                <Icon icon={CloudOff} size={12} />
                {translator.__('ai_notepad_offline')}
              </span>
            )}
            {subtitleOf(props)}
          </p>
        </div>
        <ActionsDropdown
          tooltip
          label={translator.__('ai_notepad_sort')}
          toggleContent={<Icon icon={ArrowDownWideNarrow} size={16} />}
        >
          <Menu.Label>{translator.__('ai_notepad_sort_by')}</Menu.Label>
          {sortOptions.map(({ key, label }) => (
            <ActionsDropdownItem
              key={key}
              label={translator.__(label)}
              isOneOfSeveral
              checked={key === sort}
              onClick={() => onSortChange(key)}
            />
          ))}
        </ActionsDropdown>
        {!isTrash && (
          <div className={styles.create}>
            <button
              type="button"
              className={styles.newNote}
              title={newNoteKeys ? translateFormat('ai_notepad_new_note_with_keys', { keys: newNoteKeys }) : newNote}
              aria-label={newNote}
              aria-keyshortcuts={newNoteKeys ? 'Meta+N Control+N' : undefined}
              data-testid="notepad-new-note"
              onClick={onSingleClick(onNewNote)}
            >
              <Icon icon={SquarePen} size={16} />
            </button>
            <CreateMenu {...props} />
          </div>
        )}
      </div>
      <div className={styles.search}>
        <ListSearch {...props} />
      </div>
    </header>
  );
}
