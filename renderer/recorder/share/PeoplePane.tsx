/*
 * Shows who has access to a recording, and lets the user add people, change their permission or
 * remove them. Adding takes two steps: typing starts a delayed search, and taking a match stores
 * it in `picked`. Only the button or the Enter key then passes that person to `sharing.addPerson`.
 * One text field serves both steps, showing either the search text or the picked name. The rows
 * come from `detail`, so a change appears when `sharing` delivers new data.
 */
import { Button, NativeSelect, TextInput } from '@mantine/core';
import { Search, X } from 'lucide-react';
import { useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { Spinner } from '../../foundation/controls/Spinner';
import { useFocusAfterAction } from '../../foundation/controls/useFocusAfterAction';
import { firstUnselected } from '../../foundation/searching/firstUnselected';
import { MatchList } from '../../foundation/searching/MatchList';
import { useReportPendingName } from '../../foundation/searching/pendingName';
import { useMatches } from '../../foundation/searching/useMatches';
import { useTypedSearch } from '../../foundation/searching/useTypedSearch';
import type { AppDispatch } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { LoadFailure } from '../LoadFailure';
import type { SharePermission } from '../service/recorderRecords';
import { type FoundPerson, findPeopleToShareWith } from './findPeopleToShareWith';
import styles from './share.module.css';
import type { RecordingSharing } from './useRecordingShare';

interface PeoplePaneProps {
  detail: NonNullable<RecordingSharing['detail']>;
  sharing: RecordingSharing;
  /**
   * Called with the name of a person whom the user has searched for, but not added yet. The dialog then asks for
   * confirmation before it closes.
   */
  onNamed: (name: string) => void;
}

interface PermissionSelectProps {
  value: SharePermission;
  disabled?: boolean;
  onChange: (permission: SharePermission) => void;
}

/**
 * The cast of the chosen value holds because the options are exactly the two values of
 * `SharePermission`. A new permission must be added to both.
 */
function PermissionSelect({ value, disabled, onChange }: PermissionSelectProps) {
  return (
    <NativeSelect
      className={styles.permission}
      aria-label={translator.__('recorder_permission')}
      data={(['viewer', 'editor'] as const).map((permission) => ({
        value: permission,
        label: translator.__(`recorder_permission_${permission}`),
      }))}
      disabled={disabled}
      value={value}
      onChange={({ currentTarget }) => onChange(currentTarget.value as SharePermission)}
    />
  );
}

const SEARCH_AFTER_MS = 250;

export function PeoplePane({ detail: { recording, shares }, sharing, onNamed }: PeoplePaneProps) {
  // IDs are compared as strings, because `includes` wouldn't match the number 42 with the '42' of
  // a found person. The owner is added to the list so that the search doesn't offer them either.
  const known = [...(shares ?? []).map(({ user_id }) => String(user_id)), String(recording.owner?.id)];
  const dispatch: AppDispatch = useDispatch();
  // `found` tells two empty results apart: null is shown as a failed search with a way to retry,
  // while [] is shown as a search without results.
  const { query, found, isSearching, setQuery, searchNow } = useTypedSearch<FoundPerson[] | null>({
    waitMs: SEARCH_AFTER_MS,
    search: (text) => dispatch(findPeopleToShareWith(text)),
    none: [],
  });
  const field = useRef<HTMLInputElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const keepFocus = useFocusAfterAction(list, field);
  const [picked, setPicked] = useState<FoundPerson | null>(null);
  const [permission, setPermission] = useState<SharePermission>('viewer');
  // A picked person still counts as pending, because nothing has been sent yet. After `add`, there
  // is neither a pick nor a query, so this becomes ''.
  const named = picked?.name ?? query.trim();
  useReportPendingName(named, onNamed);
  const placeholder = translator.__('recorder_share_search_placeholder');
  const remove = translator.__('recorder_share_remove');

  // A pick hides the results, although `query` still holds the text that the user typed before.
  const isChoosing = !picked && query.trim() !== '';
  const hasAccess = ({ id }: FoundPerson) => known.includes(id);
  // When everyone found already has access, this is empty while `found` isn't, and the user sees
  // the hint that there are no results.
  const others = found?.filter((person) => !hasAccess(person)) ?? [];
  // `first` is an index into `matches`, not into `found`. If the search finds a person with access
  // and then a new one, `matches` contains just the new one, at index 0. The value -1 points at no
  // match.
  const { fieldProps, listProps } = useMatches({
    query,
    isSearching,
    first: firstUnselected(found ?? [], query, hasAccess) ? 0 : -1,
    matches: isChoosing
      ? others.map((person) => ({
          key: person.id,
          name: person.name,
          detail: person.email,
          take: () => setPicked(person),
        }))
      : [],
  });
  const add = () => {
    // The button is disabled in both cases, but the Enter key calls `add` as well, so the check is
    // needed here too.
    if (!picked || sharing.isBusy) return;
    void sharing.addPerson(picked.id, permission);
    // The field is cleared without waiting for the server's answer. `permission` keeps its value,
    // so the next person is added with the same one unless the user changes it.
    setPicked(null);
    setQuery('');
    // Without a pick the button becomes disabled and can't keep the focus. Moving it to the field
    // lets the user type the next name right away.
    field.current?.focus();
  };
  // `onKeyDown` must stay below `{...fieldProps}`, which could otherwise replace it. It passes the
  // keys that it doesn't use to `fieldProps.onKeyDown`, so the list of matches still gets them.
  // Further down, missing `shares` are reported as a failure to load, while an empty list means
  // that nobody has been added. A permission other than 'editor' is displayed as 'viewer'.
  return (
    <>
      <div className={styles.adding}>
        <TextInput
          ref={field}
          data-autofocus
          aria-label={placeholder}
          placeholder={placeholder}
          leftSection={<Icon icon={Search} size={16} />}
          dir="auto"
          autoComplete="off"
          value={picked?.name ?? query}
          onChange={({ currentTarget }) => {
            // Editing a picked name starts a new search. If the user typed "de" and picked "Demo
            // User", deleting the last letter drops the pick and makes "Demo Use" the query.
            setPicked(null);
            setQuery(currentTarget.value);
          }}
          {...fieldProps}
          onKeyDown={(event) => {
            // A held Enter key must not add the person whom it has just selected.
            if (picked && event.key === 'Enter' && !event.repeat) add();
            else fieldProps.onKeyDown(event);
          }}
        />
        <PermissionSelect value={permission} onChange={setPermission} />
        <Button disabled={!picked || sharing.isBusy} onClick={add}>
          {translator.__('recorder_share_add')}
        </Button>
      </div>
      {isChoosing && (
        <div className={styles.found}>
          {isSearching && <Spinner label={translator.__('recorder_loading')} />}
          {!isSearching && !found && <LoadFailure text="recorder_people_search_failed" onRetry={() => searchNow()} />}
          {!isSearching && found && !others.length && (
            <p className={styles.hint}>{translator.__('recorder_share_no_results')}</p>
          )}
          <MatchList {...listProps} label={placeholder} />
        </div>
      )}
      {!shares && !sharing.isBusy && <LoadFailure text="recorder_shares_failed" onRetry={sharing.reload} />}
      {shares?.length === 0 && <p className={styles.hint}>{translator.__('recorder_share_nobody_yet')}</p>}
      <ul ref={list} className={styles.rows} {...keepFocus}>
        {shares?.map(({ id, name, email, permission: given }) => (
          <li key={id}>
            <span className={styles.person}>
              <strong dir="auto" title={name ?? undefined}>
                {name || email}
              </strong>
              {name && <small>{email}</small>}
            </span>
            <PermissionSelect
              value={given === 'editor' ? 'editor' : 'viewer'}
              disabled={sharing.isBusy}
              onChange={(chosen) => void sharing.changePermission(id, chosen)}
            />
            <button
              type="button"
              className={controls.iconButton}
              title={remove}
              aria-label={remove}
              disabled={sharing.isBusy}
              // Ignores the second click of a double click. It would remove the next person, whose row moves up under
              // the pointer.
              onClick={onSingleClick(() => void sharing.removePerson(id))}
            >
              <Icon icon={X} />
            </button>
          </li>
        ))}
      </ul>
    </>
  );
}
