import { X } from 'lucide-react';
import { type ClipboardEvent, type KeyboardEvent, memo, type ReactNode, useCallback, useRef } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { isComposing } from '../../foundation/controls/isComposing';
import { decodeBasicEntities } from '../../foundation/messageText/htmlEntities';
import { pasteAddress } from '../../foundation/searching/pasteAddress';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { EntryPicture, type Pictured } from './EntryPicture';
import styles from './PeoplePicker.module.css';

export type ChipKey = string | number;

/** A chosen person, group, channel or location, or an email address that the user has typed. */
export interface PersonChip extends Pictured {
  key: ChipKey;
  name: string;
  personId?: number;
}

interface ChipProps extends Pictured {
  chipKey: ChipKey;
  name: string;
  disabled: boolean;
  onRemove: (key: ChipKey) => void;
}

const Chip = memo(({ chipKey, name, disabled, onRemove, ...picture }: ChipProps) => (
  <span className={styles.chip} data-testid="person-chip">
    <EntryPicture {...picture} name={name} size={20} />
    <span className={styles.name} dir="auto" title={name}>
      {name}
    </span>
    <button
      type="button"
      aria-label={fillTemplate('chat_remove_person', { name })}
      disabled={disabled}
      onClick={() => onRemove(chipKey)}
    >
      <Icon icon={X} size={14} />
    </button>
  </span>
));

interface ChipsProps extends Pick<ChipFieldProps, 'chips'> {
  disabled: boolean;
  onRemove: (key: ChipKey) => void;
}

// Memoised, because an import can add hundreds of people and each typed letter would render all of them again.
const Chips = memo(({ chips, disabled, onRemove }: ChipsProps) =>
  chips.map(({ key, name, photo, iconProps, hasDefaultImage, channel, icon }) => (
    <Chip
      key={key}
      chipKey={key}
      name={decodeBasicEntities(name)}
      photo={photo}
      iconProps={iconProps}
      hasDefaultImage={hasDefaultImage}
      channel={channel}
      icon={icon}
      disabled={disabled}
      onRemove={onRemove}
    />
  )),
);

/** Separates the lines of a pasted list. Otherwise, the input would join all names with spaces, and find nobody. */
function pasteNames(event: ClipboardEvent): void {
  pasteAddress(event);
  if (event.defaultPrevented) return;
  const lines = event.clipboardData
    .getData('text/plain')
    .trim()
    .split(/\s*[\r\n]\s*/);
  if (lines.length > 1 && document.execCommand('insertText', false, lines.join('; '))) event.preventDefault();
}

interface ChipFieldProps {
  chips: readonly PersonChip[];
  disabled?: boolean;
  onRemove: (key: ChipKey) => void;
  /** The input element. */
  children: ReactNode;
}

/**
 * A field that shows the chosen people next to a search input. A click on a person or on the empty space focuses the
 * input, and Backspace in the empty input removes the last person.
 */
export function ChipField({ chips, disabled = false, onRemove, children }: ChipFieldProps) {
  const box = useRef<HTMLDivElement>(null);
  const latest = useRef(onRemove);
  latest.current = onRemove;
  const focusInput = () => box.current?.querySelector('input')?.focus();
  const remove = useCallback((key: ChipKey) => {
    latest.current(key);
    // Doesn't scroll to the input, because the user may want to remove the next person too.
    box.current?.querySelector('input')?.focus({ preventScroll: true });
  }, []);
  const handleKey = ({ key, repeat, target, nativeEvent }: KeyboardEvent) => {
    const last = chips.at(-1);
    const isInEmptyInput = target instanceof HTMLInputElement && !target.value && !isComposing(nativeEvent);
    // Holding down Backspace clears the text but must not go on to remove chosen people.
    if (key === 'Backspace' && !repeat && isInEmptyInput && last) onRemove(last.key);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the input itself can be reached with Tab
    <div
      ref={box}
      className={styles.field}
      data-disabled={disabled || undefined}
      onKeyDown={handleKey}
      onPaste={pasteNames}
      onClick={(event) => {
        if (!(event.target as Element).closest('input, button')) focusInput();
      }}
    >
      <Chips chips={chips} disabled={disabled} onRemove={remove} />
      {children}
    </div>
  );
}
