import { TextInput } from '@mantine/core';
import { MicVocal, Search, StickyNote } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './QuickSwitcher.module.css';
import type { SendTarget } from './switcherTargets';
import { TargetPicture } from './TargetPicture';

const LIST_ID = 'quick-switcher-results';
const SEARCH = 'search';

const kindTexts: Record<SendTarget['kind'], string> = {
  channel: 'chat_switcher_channel',
  group: 'chat_switcher_group',
  dm: 'chat_switcher_dm',
  person: 'chat_switcher_person',
  note: 'chat_switcher_note',
};

interface OptionProps {
  id: string;
  isActive: boolean;
  /** The pointer moved onto the row. */
  onPoint: () => void;
  onChoose: () => void;
  children: ReactNode;
}

function Option({ id, isActive, onPoint, onChoose, children }: OptionProps) {
  const row = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (isActive) row.current?.scrollIntoView?.({ block: 'nearest' });
  }, [isActive]);
  return (
    <button
      ref={row}
      id={id}
      type="button"
      role="option"
      aria-selected={isActive}
      tabIndex={-1}
      className={`${styles.option} ${isActive ? styles.active : ''}`}
      // The event also comes when the list moves below a resting pointer.
      onMouseMove={({ movementX, movementY }) => !isActive && (movementX || movementY) && onPoint()}
      onClick={onChoose}
    >
      {children}
    </button>
  );
}

function TargetContent({ target }: { target: SendTarget }) {
  const { name, unread, kind, meetingNote } = target;
  return (
    <>
      {kind === 'note' ? (
        <span className={styles.glyph}>
          <Icon icon={meetingNote ? MicVocal : StickyNote} />
        </span>
      ) : (
        <TargetPicture target={target} />
      )}
      <span className={styles.name} dir="auto" title={name}>
        {name}
      </span>
      {unread && <span className={styles.pill}>{translator.__('new_word')}</span>}
      <small>{translator.__(meetingNote ? 'ai_notepad_row_type_meeting' : kindTexts[kind])}</small>
    </>
  );
}

interface QuickSwitcherProps {
  query: string;
  /** The likeliest first. */
  results: readonly SendTarget[];
  /** The person has notes too. */
  withNotes?: boolean;
  onQueryChange: (query: string) => void;
  onChoose: (target: SendTarget) => void;
  onSearch: (query: string) => void;
  onClose: () => void;
}

/** Goes to a conversation or a note by a few letters of its name. */
export function QuickSwitcher(props: QuickSwitcherProps) {
  const { query, results, withNotes = false, onQueryChange, onChoose, onSearch, onClose } = props;
  const textOf = (key: string) => translator.__(withNotes ? `${key}_with_notes` : key);
  const [moved, setMoved] = useState<{ query: string; key: string } | null>(null);
  const words = query.trim();
  const keys = [...results.map(({ key }) => key), ...(words ? [SEARCH] : [])];
  // What was chosen among the results of another text says nothing about these.
  const active = Math.max(0, moved?.query === query ? keys.indexOf(moved.key) : 0);
  const optionProps = (place: number) => ({
    id: `quick-switcher-row-${place}`,
    isActive: place === active,
    onPoint: () => setMoved({ query, key: keys[place] as string }),
  });

  const chooseActive = () => {
    const target = results[active];
    if (target) onChoose(target);
    else if (words) onSearch(words);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step && event.key !== 'Enter') return;
    event.preventDefault();
    if (!step) chooseActive();
    else if (keys.length > 0) setMoved({ query, key: keys.at((active + step) % keys.length) as string });
  };

  const title = textOf('chat_switcher_title');
  const isNobody = Boolean(words) && results.length === 0;
  const isRecent = !words && results.length > 0;
  return (
    <Dialog opened onClose={onClose} title={title} centered={false} yOffset="8vh" transitionProps={{ duration: 0 }}>
      <TextInput
        data-autofocus
        role="combobox"
        aria-label={title}
        aria-expanded={keys.length > 0}
        aria-controls={keys.length > 0 ? LIST_ID : undefined}
        aria-activedescendant={keys.length > 0 ? optionProps(active).id : undefined}
        placeholder={textOf('chat_switcher_placeholder')}
        leftSection={<Icon icon={Search} size={16} />}
        dir="auto"
        autoComplete="off"
        spellCheck={false}
        value={query}
        onChange={({ currentTarget }) => onQueryChange(currentTarget.value)}
        onKeyDown={onKeyDown}
      />
      <p className={styles.hint} role="status">
        {isRecent && translator.__('chat_switcher_recent')}
        {isNobody && textOf('chat_switcher_none')}
      </p>
      {keys.length > 0 && (
        <div id={LIST_ID} role="listbox" aria-label={title} className={styles.options}>
          {results.map((target, place) => (
            <Option key={target.key} {...optionProps(place)} onChoose={() => onChoose(target)}>
              <TargetContent target={target} />
            </Option>
          ))}
          {words && (
            <Option key={SEARCH} {...optionProps(results.length)} onChoose={() => onSearch(words)}>
              <span className={styles.glyph}>
                <Icon icon={Search} />
              </span>
              <span className={styles.name}>{fillTemplate('chat_switcher_search', { query: words })}</span>
            </Option>
          )}
        </div>
      )}
    </Dialog>
  );
}
