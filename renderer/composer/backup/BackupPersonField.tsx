/*
 * Renders either a chip with the chosen person and a remove button, or a button that opens a
 * popover for searching people. The person, the query and the open state belong to the owner: they
 * arrive as props, and each change goes back through a callback. Picking and removing both run
 * through `choose`, which sets a flag before it calls the owner. Once the owner passes the changed
 * person, an effect reads that flag and moves keyboard focus, because the clicked element is gone
 * by then.
 */
import { ChevronDown, X } from 'lucide-react';
import { useEffect, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { returnFocusToText } from '../../foundation/inputGuard/intendedTextField';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { PeoplePicker } from '../../people/picker/PeoplePicker';
import type { PickedPerson } from '../composerSlice';
import { AnchoredPopover } from '../focus/AnchoredPopover';
import styles from './BackupPerson.module.css';

interface BackupPersonFieldProps {
  /**
   * Also the base of the ids of the search field (`-search`) and the remove button (`-remove`),
   * which are looked up in the whole document, so it must be unique on the page.
   */
  id: string;
  person: PickedPerson | null;
  open: boolean;
  query: string;
  results: readonly PickedPerson[];
  searching: boolean;
  error: string | null;
  disabled?: boolean;
  testId?: string;
  /**
   * False when the owner shows the same hint itself, as the dialog for sent messages does.
   */
  showHint?: boolean;
  onOpen: () => void;
  onClose: () => void;
  onQuery: (query: string) => void;
  onRetry: () => void;
  onPick: (person: PickedPerson) => void;
  onClear: () => void;
}

/**
 * With 10 tries, focusing is given up after about 300 ms.
 */
const FOCUS_EVERY_MS = 30;
const FOCUS_TRIES = 10;

/**
 * Moves keyboard focus to an element of a popover. Tries several times, because the popover is rendered a moment after
 * it opens.
 */
function useFocusOnceThere(id: string, isWanted: boolean): void {
  useEffect(() => {
    if (!isWanted) return;
    let tries = 0;
    const timer = setInterval(() => {
      tries += 1;
      const element = document.getElementById(id);
      element?.focus({ preventScroll: true });
      // Calling focus can fail silently, for example on an element that is still hidden, so only
      // `document.activeElement` proves success. The tenth try ends the timer in any case.
      if (tries === FOCUS_TRIES || (element && document.activeElement === element)) clearInterval(timer);
    }, FOCUS_EVERY_MS);
    // If the popover closes before the field was found, a timer that kept running could still pull
    // focus away from where the user is by then.
    return () => clearInterval(timer);
  }, [id, isWanted]);
}

export function BackupPersonField(props: BackupPersonFieldProps) {
  const { id, person, open, query, results, searching, error, disabled = false, testId = 'backup-person' } = props;
  const { showHint = true, onOpen, onClose, onQuery, onRetry, onPick, onClear } = props;
  // A disabled field or a chosen person keeps the popover closed even while the owner still passes
  // `open`.
  const isOpen = open && !disabled && !person;
  const searchId = `${id}-search`;
  useFocusOnceThere(searchId, isOpen);
  /**
   * True after the user has chosen or removed a person. The button that they have clicked then disappears, so the
   * message takes keyboard focus, or in a dialog the replacement of the button.
   */
  const hasChosen = useRef(false);
  // Runs after the new content is in the document, so the lookup finds the replacement: for the id
  // `backup`, that is `backup-remove` after a pick and `backup` after a removal. When the owner
  // changes the person by itself, the flag is false and focus stays where it is.
  useEffect(() => {
    if (hasChosen.current) returnFocusToText(document.getElementById(person ? `${id}-remove` : id));
    hasChosen.current = false;
  }, [id, person]);
  // The flag must be set before the owner is called, so that the effect following the owner's
  // update finds it.
  const choose = (change: () => void) => {
    hasChosen.current = true;
    change();
  };
  const label = translator.__('chat_backup_person_placeholder');
  // This early return has to stay below the hooks, because React needs the same hooks in each
  // render.
  if (person) {
    return (
      <span data-testid={testId}>
        <span className={styles.chip} data-testid={`${testId}-chip`}>
          <ProfileImageContainer name={person.name || '?'} photo={person.avatarUrl} svgSize={18} />
          <span title={person.name}>{person.name}</span>
          <button
            type="button"
            className={`${controls.iconButton} ${controls.small}`}
            id={`${id}-remove`}
            aria-label={fillTemplate('chat_remove_person', { name: person.name })}
            disabled={disabled}
            onClick={() => choose(onClear)}
          >
            <Icon icon={X} size={14} />
          </button>
        </span>
      </span>
    );
  }
  // The picker gets an empty selection, because a pick replaces this whole branch with the chip.
  return (
    <span data-testid={testId}>
      <button
        type="button"
        id={id}
        className={styles.choose}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        disabled={disabled}
        data-testid={`${testId}-choose`}
        onClick={open ? onClose : onOpen}
      >
        {label}
        <Icon icon={ChevronDown} size={14} />
      </button>
      <AnchoredPopover target={id} isOpen={isOpen} onClose={onClose} label={label} className={styles.search}>
        <PeoplePicker
          id={searchId}
          selected={[]}
          query={query}
          results={results}
          searching={searching}
          error={error}
          onQuery={onQuery}
          onRetry={onRetry}
          onAdd={(picked) => choose(() => onPick(picked))}
        />
        {showHint && <p>{translator.__('chat_backup_not_in_conversation')}</p>}
      </AnchoredPopover>
    </span>
  );
}
