/*
 * Lets the user search for people and add them as guests of a new event. Typed text goes through
 * `useMatches` to `search`, the results come back in `people`, and those not yet invited are
 * offered in the list. Choosing a match and clicking a guest both call `pick`, which adds or
 * removes the person depending on whether they are already a guest.
 */
import { TextInput } from '@mantine/core';
import { useRef } from 'react';
import { firstUnselected } from '../../foundation/searching/firstUnselected';
import { MatchList } from '../../foundation/searching/MatchList';
import { useMatches } from '../../foundation/searching/useMatches';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import styles from './CalendarEvent.module.css';
import type { CalendarEventEditorProps } from './CalendarEventEditor';
import type { CalendarPerson } from './eventDraft';

type InvitePeopleProps = Pick<
  CalendarEventEditorProps,
  'draft' | 'query' | 'search' | 'people' | 'chosen' | 'pick' | 'searching' | 'searchError'
>;

export function InvitePeople(props: InvitePeopleProps) {
  const { draft, query, search, people, chosen, pick, searching, searchError } = props;
  const field = useRef<HTMLInputElement>(null);
  const isInvited = ({ id }: CalendarPerson) => draft.inviteeIds.includes(id);
  // An empty query offers nobody, even if `people` still holds results. With five results of which
  // two are invited, three remain, and `hasChosen` below is true because 3 < 5.
  const found = query ? people.filter((person) => !isInvited(person)) : [];
  const { text, onText, fieldProps, listProps } = useMatches({
    query,
    onQuery: search,
    isSearching: searching,
    hasChosen: found.length < people.length,
    first: firstUnselected(people, query, isInvited) ? 0 : -1,
    matches: found.map((person) => ({ key: person.id, name: person.name, take: () => pick(person) })),
  });
  // The buttons need `type="button"`, because they are inside the editor's form and would
  // otherwise submit it.
  const chosenPeople = chosen.length > 0 && (
    <div className={styles.chosen}>
      {chosen.map((person) => (
        <button
          key={person.id}
          type="button"
          aria-label={translateFormat('calendar_remove_person', { name: person.name })}
          onClick={() => {
            pick(person);
            // The clicked button disappears together with the person, so the search field gets the focus.
            field.current?.focus();
          }}
        >
          {`${person.name} ×`}
        </button>
      ))}
    </div>
  );
  // The note stays in the page even when it is empty, because screen readers reliably announce
  // changes only in a live region that already exists.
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
        value={text}
        onChange={({ currentTarget }) => onText(currentTarget.value)}
        {...fieldProps}
      />
      <p className={styles.note} aria-live="polite">
        {searching ? translator.__('calendar_searching') : searchError}
      </p>
      <MatchList {...listProps} label={translator.__('calendar_invite_people')} />
    </div>
  );
}
