/*
 * Looks up people while the user types and gives the chosen one access with the chosen role. The
 * typed text goes to `model.searchPeople`, matches come back through `model.state.people`, and
 * `model.access` sends the final choice. Each new search clears the chosen person, so a choice
 * can't outlive the text it was made for. After a successful addition the form searches for an
 * empty text, which also empties the field.
 */
import { Button, NativeSelect, TextInput } from '@mantine/core';
import { Search } from 'lucide-react';
import { type SubmitEvent, useEffect, useRef, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { pasteAddress } from '../../foundation/searching/pasteAddress';
import { useReportPendingName } from '../../foundation/searching/pendingName';
import { translateFormat } from '../../foundation/text/translateFormat';
import type { DriveRole } from '../../server/apiSchemas/drive';
import { SHORTEST_QUERY } from '../files/driveAccess';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { driveText } from '../text/driveText';
import { RoleSelect } from './RoleSelect';
import styles from './sharing.module.css';

interface AddPeopleFormProps {
  model: DrivePanelModel;
  isBlocked: boolean;
  /** Called when the user types or chooses a name. If they don't add this person, the dialog warns before it closes. */
  onNamed: (name: string) => void;
}

export function AddPeopleForm({ model, isBlocked, onNamed }: AddPeopleFormProps) {
  const { people, actionError } = model.state;
  const field = useRef<HTMLInputElement>(null);
  const [query, setQuery] = useState('');
  // A ref, because `search` continues after an `await` and would otherwise see the `query` of the
  // render in which it began.
  const latestQuery = useRef('');
  /** Equals `query` as soon as the search for it has ended. */
  const [searched, setSearched] = useState('');
  const [personId, setPersonId] = useState('');
  const [role, setRole] = useState<DriveRole>('viewer');
  // Looked up in the current results, so an id that is no longer among them counts as no choice
  // and disables "Add".
  const person = people.find(({ id }) => id === personId);
  const canAdd = !isBlocked && person !== undefined;
  const isSearching = query !== searched;
  const isMissing = !isSearching && !actionError && people.length === 0 && query.trim().length >= SHORTEST_QUERY;
  // The chosen person's name takes precedence over the typed text.
  useReportPendingName(person?.name ?? query.trim(), onNamed);

  // While the dialog loads who has access, the field is disabled, and the dialog's title has the keyboard focus.
  useEffect(() => {
    // Moves the focus only if it is still on the element marked `data-autofocus`, so a user who
    // has already gone elsewhere isn't interrupted.
    if (!isBlocked && document.activeElement?.hasAttribute('data-autofocus')) field.current?.focus();
  }, [isBlocked]);

  // Searches can overlap. If the one for "Le" ends after "Leh" was typed, `latestQuery` is "Leh",
  // so `searched` stays unchanged and the spinner remains until the search for "Leh" ends.
  const search = async (text: string) => {
    latestQuery.current = text;
    setQuery(text);
    setPersonId('');
    await model.searchPeople(text);
    if (latestQuery.current === text) setSearched(text);
  };
  // If `model.access` returns false, the text, person and role stay, so the user can try again.
  // After a success the role stays for the next person.
  const add = async (event: SubmitEvent) => {
    event.preventDefault();
    if (!canAdd || !(await model.access({ kind: 'add', id: personId, role }))) return;
    void search('');
    // The field gets the keyboard focus again, so that the user can type the next name.
    field.current?.focus();
  };
  return (
    <form className={styles.adding} data-found={people.length > 0 || undefined} onSubmit={add}>
      <TextInput
        ref={field}
        dir="auto"
        autoComplete="off"
        label={driveText('add_people')}
        placeholder={driveText('add_people_hint')}
        leftSection={<Icon icon={Search} size={16} />}
        rightSection={isSearching && <Spinner size={16} />}
        disabled={isBlocked}
        value={query}
        onChange={({ currentTarget }) => void search(currentTarget.value)}
        onPaste={pasteAddress}
      />
      {people.length > 0 && (
        <NativeSelect
          label={driveText('person')}
          data={[
            { value: '', label: driveText('choose_person') },
            ...people.map(({ id, name, email }) => ({ value: id, label: email ? `${name} · ${email}` : name })),
          ]}
          disabled={isBlocked}
          value={personId}
          onChange={({ currentTarget }) => setPersonId(currentTarget.value)}
        />
      )}
      <RoleSelect
        className={styles.role}
        label={driveText('role')}
        value={role}
        disabled={isBlocked}
        onChange={setRole}
      />
      <Button type="submit" disabled={!canAdd}>
        {driveText('add')}
      </Button>
      {isMissing && (
        <p role="status" className={styles.hint}>
          {translateFormat('chat_no_one_found_matching', { query: query.trim() })}
        </p>
      )}
    </form>
  );
}
