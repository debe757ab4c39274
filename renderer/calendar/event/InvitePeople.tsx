import { TextInput } from '@mantine/core';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import styles from './CalendarEvent.module.css';
import type { CalendarEventEditorProps } from './CalendarEventEditor';

type InvitePeopleProps = Pick<
  CalendarEventEditorProps,
  'draft' | 'query' | 'search' | 'people' | 'chosen' | 'pick' | 'searching' | 'searchError'
>;

/** Who is asked to come, and a search for others. */
export function InvitePeople(props: InvitePeopleProps) {
  const { draft, query, search, people, chosen, pick, searching, searchError } = props;
  const found = query ? people.filter(({ id }) => !draft.inviteeIds.includes(id)) : [];
  return (
    <div className={styles.people}>
      {chosen.length > 0 && (
        <div className={styles.chosen}>
          {chosen.map((person) => (
            <button
              key={person.id}
              type="button"
              aria-label={translateFormat('calendar_remove_person', { name: person.name })}
              onClick={() => pick(person)}
            >
              {`${person.name} ×`}
            </button>
          ))}
        </div>
      )}
      <TextInput
        label={translator.__('calendar_invite_people')}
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
        <div className={styles.found}>
          {found.map((person) => (
            <button key={person.id} type="button" onClick={() => pick(person)}>
              {person.name}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
