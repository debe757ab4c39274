/*
 * Draws the switcher's dialog: a text field, a hint line and the list of matches. It keeps no
 * state of its own: the query and the ranked results come from the parent, and typing or choosing
 * is reported back through callbacks. Each result becomes a row with its own `take` action, and
 * `useMatches` connects these rows with the field and the list.
 */
import { TextInput } from '@mantine/core';
import { type LucideIcon, MicVocal, Search, StickyNote } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { MatchList } from '../../foundation/searching/MatchList';
import { type Match, useMatches } from '../../foundation/searching/useMatches';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './QuickSwitcher.module.css';
import type { SendTarget } from './switcherTargets';
import { TargetPicture } from './TargetPicture';

/**
 * The `Record` type makes a new kind without a text here a compile error.
 */
const kindTexts: Record<SendTarget['kind'], string> = {
  channel: 'chat_switcher_channel',
  group: 'chat_switcher_group',
  dm: 'chat_switcher_dm',
  person: 'chat_switcher_person',
  note: 'chat_switcher_note',
};

const glyph = (icon: LucideIcon) => (
  <span className={styles.glyph}>
    <Icon icon={icon} />
  </span>
);

/**
 * `take` is left out because only the component knows the callbacks; it adds the action to each
 * row.
 */
const matchOf = (target: SendTarget): Omit<Match, 'take'> => {
  const { key, name, unread, kind, meetingNote } = target;
  return {
    key,
    name,
    picture: kind === 'note' ? glyph(meetingNote ? MicVocal : StickyNote) : <TargetPicture target={target} />,
    end: (
      <>
        {unread && <span className={styles.pill}>{translator.__('new_word')}</span>}
        <small>{translator.__(meetingNote ? 'ai_notepad_row_type_meeting' : kindTexts[kind])}</small>
      </>
    ),
  };
};

interface QuickSwitcherProps {
  query: string;
  /** The best match comes first. */
  results: readonly SendTarget[];
  /** True when the user can also search for notes. */
  withNotes?: boolean;
  onQueryChange: (query: string) => void;
  /**
   * Choosing a row calls just this, so the parent must also close the switcher.
   */
  onChoose: (target: SendTarget) => void;
  /** Searches the chats for the text. Missing for users without access to chats. */
  onSearch?: ((query: string) => void) | undefined;
  onClose: () => void;
}

/** Opens a conversation or a note that the user finds by typing a few letters of its name. */
export function QuickSwitcher(props: QuickSwitcherProps) {
  const { query, results, withNotes = false, onQueryChange, onChoose, onSearch, onClose } = props;
  // Every key passed to this needs a second text with the suffix, for example
  // "chat_switcher_title_with_notes".
  const textOf = (key: string) => translator.__(withNotes ? `${key}_with_notes` : key);
  // A query of only spaces counts as empty: it gets no search row.
  const words = query.trim();
  const search = onSearch && {
    key: 'search',
    name: fillTemplate('chat_switcher_search', { query: words }),
    picture: glyph(Search),
    take: () => onSearch(words),
  };
  // The results keep their order and the search row is added after them. With two results, it gets
  // the ID "quick-switcher-row-2".
  const found = results.map((target) => ({ ...matchOf(target), take: () => onChoose(target) }));
  const { fieldProps, listProps } = useMatches({
    query,
    matches: [...found, ...(words && search ? [search] : [])].map((match, at) => ({
      ...match,
      id: `quick-switcher-row-${at}`,
    })),
    listId: 'quick-switcher-results',
  });

  const title = textOf('chat_switcher_title');
  // Counts only the results, so this hint can appear together with the search row.
  const isNobody = Boolean(words) && results.length === 0;
  const isRecent = !words && results.length > 0;
  return (
    <Dialog
      opened
      isPassing
      onClose={onClose}
      title={title}
      centered={false}
      yOffset="8vh"
      transitionProps={{ duration: 0 }}
    >
      <TextInput
        data-autofocus
        aria-label={title}
        placeholder={textOf('chat_switcher_placeholder')}
        leftSection={<Icon icon={Search} size={16} />}
        dir="auto"
        autoComplete="off"
        spellCheck={false}
        value={query}
        onChange={({ currentTarget }) => onQueryChange(currentTarget.value)}
        {...fieldProps}
      />
      <p className={styles.hint} role="status">
        {isRecent && translator.__('chat_switcher_recent')}
        {isNobody && textOf('chat_switcher_none')}
      </p>
      <div className={styles.options}>
        <MatchList {...listProps} label={title} />
      </div>
    </Dialog>
  );
}
