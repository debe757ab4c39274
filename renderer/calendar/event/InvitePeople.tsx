import { TextInput } from '@mantine/core';
import { useRef } from 'react';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import styles from './CalendarEvent.module.css';
import type { CalendarEventEditorProps } from './CalendarEventEditor';
import type { CalendarPerson } from './eventDraft';

type InvitePeopleProps = Pick<
  CalendarEventEditorProps,
  'draft' | 'query' | 'search' | 'people' | 'chosen' | 'pick' | 'searching' | 'searchError'
>;

/** Below the field is no room for it at first. */
const bringIntoView = (list: HTMLElement | null) => list?.scrollIntoView?.({ block: 'nearest' });

/** Who is asked to come, and a search for others. */
export function InvitePeople(props: InvitePeopleProps) {
  const { draft, query, search, people, chosen, pick, searching, searchError } = props;
  const field = useRef<HTMLInputElement>(null);
  /** The button that was pressed goes by it. */
  const press = (person: CalendarPerson) => {
    pick(person);
    field.current?.focus();
  };
  const found = query ? people.filter(({ id }) => !draft.inviteeIds.includes(id)) : [];
  const chosenPeople = chosen.length > 0 && (
    <div className={styles.chosen}>
      {chosen.map((person) => (
        <button
          key={person.id}
          type="button"
          aria-label={translateFormat('calendar_remove_person', { name: person.name })}
          onClick={() => press(person)}
        >
          {`${person.name} ×`}
        </button>
      ))}
    </div>
  );
  return (
    <div className={styles.people}>
      <TextInput
        ref={field}
        label={translator.__('calendar_invite_people')}
        inputContainer={(input) => (
          <>
            {chosenPeople}
            {input}
          </>
        )}
        placeholder={translator.__('calendar_search_people')}
        autoComplete="off"
        value={query}
        onChange={({ currentTarget }) => search(currentTarget.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
          // Whoever looks for a guest doesn't mean to send the event.
          event.preventDefault();
          if (found[0]) pick(found[0]);
        }}
      />
      <p className={styles.note} aria-live="polite">
        {searching ? translator.__('calendar_searching') : searchError}
      </p>
      {found.length > 0 && (
        <div ref={bringIntoView} className={styles.found}>
          {found.map((person) => (
            <button key={person.id} type="button" onClick={() => press(person)}>
              {person.name}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
