/*
 * Lets the user pick another room and copy its members. The parent supplies the list of rooms and
 * the current activity, and this component holds only the choice. Clicking the button passes the
 * room's id to `onCopy`; the reading itself happens outside, and `reading` reports it back to
 * disable the controls and show the spinner.
 */
import { Button } from '@mantine/core';
import { type RefObject, useId, useState } from 'react';
import { SearchedSelect } from '../../foundation/controls/SearchedSelect';
import { Spinner } from '../../foundation/controls/Spinner';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './MemberImport.module.css';
import type { ImportSource } from './memberImportRequests';
import type { MemberImportReading } from './useMemberImport';

interface CopyPeopleProps extends Pick<MemberImportReading, 'sources' | 'reading'> {
  /**
   * Attached only to the chooser, so it has no input to focus while a message takes the chooser's
   * place.
   */
  chooserRef: RefObject<HTMLInputElement | null>;
  /**
   * Hides the visible label only. The section and the chooser still carry it as `aria-label` for
   * screen readers.
   */
  labelHidden: boolean;
  onCopy: (roomId: number) => void;
}

/**
 * The singular has its own translation: with `others` 1 only the title is filled in, while 0 or 12
 * also fills in the count.
 */
const sourceLabel = ({ title, others }: ImportSource) =>
  others === 1
    ? fillTemplate('chat_import_from_room_option_one', { title })
    : fillTemplate('chat_import_from_room_option', { title, count: others });

/** Copies all members of another room. */
export function CopyPeople({ sources, reading, chooserRef, labelHidden, onCopy }: CopyPeopleProps) {
  // A string, because the options use `String(room.id)` as their value. It is converted back on
  // copying, and the button is disabled while it is null, so `Number(null)`, which is 0, is not
  // sent as a room.
  const [chosen, setChosen] = useState<string | null>(null);
  const hintId = useId();
  const isLoading = sources === undefined;
  const label = translator.__('chat_import_from_room');
  // `sources` has three states: undefined while loading, null after a failure, and otherwise an
  // object. A failure and an empty list both replace the chooser with a message, but with
  // different texts. While loading, the chooser is already shown, disabled.
  if (sources === null || sources?.rooms.length === 0) {
    return (
      <section aria-label={label}>
        {!labelHidden && <h3>{label}</h3>}
        <p className={styles.help} role="status">
          {translator.__(sources ? 'chat_import_from_room_none' : 'chat_import_from_room_failed')}
        </p>
      </section>
    );
  }
  // Any value of `reading` other than null disables the chooser and the button, but only 'room'
  // shows the spinner and the copying text, because then the activity is this component's own.
  return (
    <section aria-label={label}>
      <div className={styles.copy}>
        <SearchedSelect
          ref={chooserRef}
          className={styles.chooser}
          {...(labelHidden ? { 'aria-label': label } : { label })}
          aria-describedby={hintId}
          placeholder={translator.__(isLoading ? 'chat_import_from_room_loading' : 'chat_import_from_room_choose')}
          data={sources?.rooms.map((room) => ({ value: String(room.id), label: sourceLabel(room) }))}
          disabled={isLoading || reading !== null}
          value={chosen}
          onChange={setChosen}
          data-testid="import-source"
        />
        <Button
          variant="default"
          disabled={!chosen || reading !== null}
          leftSection={reading === 'room' && <Spinner size={14} />}
          data-testid="import-copy"
          onClick={() => onCopy(Number(chosen))}
        >
          {translator.__(reading === 'room' ? 'chat_import_copying' : 'chat_import_copy')}
        </Button>
      </div>
      {sources?.truncated && (
        <p className={styles.help}>
          {fillTemplate('chat_import_from_room_truncated', { count: sources.rooms.length })}
        </p>
      )}
      <p id={hintId} className={styles.help}>
        {translator.__('chat_import_copy_hint')}
      </p>
    </section>
  );
}
