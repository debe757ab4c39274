/*
 * Shows the dialog in which people are collected and then added to a room. The dialog has two
 * views, a search and an import, and local state decides which one is mounted. The selection and
 * the search results live in the store, so they outlast a switch between the views, while the
 * typed text belongs to the search view. Picked people, typed email addresses and imported people
 * all end up in the same selection, which is submitted by the thunks in addMembers.
 */
import { Alert, Button } from '@mantine/core';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { DiscardChangesDialog } from '../../foundation/controls/DiscardChangesDialog';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { decodeBasicEntities } from '../../foundation/messageText/htmlEntities';
import { useSubmitWhenAdded } from '../../foundation/searching/submitWhenAdded';
import { useFirstByEnter } from '../../foundation/searching/useFirstByEnter';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { addSelectedUser, removeSelectedUser, setSearchingStatus } from '../../modals/addMembersModal';
import type { PickerEntry } from '../../modals/pickerEntries';
import type { PersonChip } from '../../people/picker/ChipField';
import { hideRedundantDetails } from '../../people/picker/hideRedundantDetails';
import { PeopleChipsInput } from '../../people/picker/PeopleChipsInput';
import { PeoplePickerList } from '../../people/picker/PeoplePickerList';
import { SeveralNamesHint } from '../../people/picker/SeveralNamesHint';
import { useDebouncedQuery } from '../../people/picker/useDebouncedQuery';
import { selectMemberCopyAvailable, selectMemberImportAvailable } from '../channelsSelectors';
import { ChannelDialog } from '../dialogs/ChannelDialog';
import dialogStyles from '../dialogs/ChannelDialog.module.css';
import { MemberImport } from '../memberImport/MemberImport';
import { MemberImportLink } from '../memberImport/MemberImportLink';
import styles from './AddMembersModal.module.css';
import { addAddressAsync, addImportedPeopleToAddMembers, submitAddMembers, toggleAddMembersModal } from './addMembers';
import { dropSearch, searchUserAsync } from './searchUserAsync';

interface SearchProps {
  onImport: (text: string) => void;
  onCopy: () => void;
}

type People = RootState['peopleData']['peopleById'];

/**
 * Returns a list so that flatMap can leave an entry out. Anything not marked as a person, such as
 * a typed email address, is drawn from the entry itself. A person is drawn from the loaded people,
 * and gets no chip as long as no name is known.
 */
function toChip({ id, isGroup, name }: PickerEntry, people: People): PersonChip[] {
  if (isGroup !== false) return [{ key: id, name: name ?? String(id), hasDefaultImage: true }];
  const person = people.get(id);
  if (!person?.name) return [];
  const { photo, iconProps, hasDefaultImage } = person;
  return [{ key: id, name: person.name, photo, iconProps, hasDefaultImage }];
}

/**
 * Results whose person isn't loaded or has no name are left out. The row carries the whole entry
 * as its value, because that is what picking a row hands back.
 */
function toRow(entry: PickerEntry, people: People) {
  const person = people.get(entry.id);
  if (!person?.name) return [];
  const { name, photo, iconProps, hasDefaultImage, onlineState } = person;
  const { id: key, isTeamMember, detail: lookaheadValue } = entry;
  return [{ key, value: entry, name, photo, iconProps, hasDefaultImage, onlineState, lookaheadValue, isTeamMember }];
}

function Search({ onImport, onCopy }: SearchProps) {
  const dispatch = useDispatch<AppDispatch>();
  const { selectedUsers, searchResults, searchingStatus, inProgress, error } = useSelector(
    ({ modals }: RootState) => modals.addMembersModal,
  );
  const people = useSelector(({ peopleData }: RootState) => peopleData.peopleById);
  const canImport = useSelector(selectMemberImportAvailable);
  const canCopy = useSelector(selectMemberCopyAvailable);
  const input = useRef<HTMLInputElement>(null);
  // Runs with the debounced text. An emptied field drops the search instead of sending a request
  // for nothing.
  const { query, searched, setQuery, clear } = useDebouncedQuery((text) => {
    if (text) void dispatch(searchUserAsync(text));
    else dispatch(dropSearch());
  });
  // Moves the focus to the search field when the dialog opens, and when the search is shown again after an import.
  useEffect(() => input.current?.focus(), []);
  // Both steps are needed: the first resets the text kept by this view, the second the results
  // kept in the store.
  const startOver = () => {
    clear();
    dispatch(dropSearch());
  };
  // Depends on the loaded people as well as on the selection, because a person's name can arrive
  // after the person was selected.
  const chips = useMemo(
    () => [...selectedUsers.values()].flatMap((entry) => toChip(entry, people)),
    [selectedUsers, people],
  );
  const rows = hideRedundantDetails(searchResults.flatMap((entry) => toRow(entry, people)));
  const pick = ({ id }: PickerEntry) => {
    dispatch(addSelectedUser({ id, isGroup: false }));
    startOver();
  };
  // The text still in the field is passed along with the submit action. The results drive the
  // loading state of the "Add" button and the dialog at the end of this view.
  const { send: add, isWaiting, leftOutProps } = useSubmitWhenAdded(() => dispatch(submitAddMembers()), query);
  // Enter may take the first row only if the rows belong to the text in the field. With "anna"
  // typed and results for "ann", searched differs from the query, so the rows are out of date. A
  // trailing space makes no difference, because the query is trimmed.
  const { text, onText, onEnter } = useFirstByEnter({
    query,
    onQuery(next) {
      // A "not found" or "failed" message belongs to the previous text, so it goes away as soon as
      // the user types on.
      if (searchingStatus !== 'idle') dispatch(setSearchingStatus('idle'));
      setQuery(next);
    },
    isUpToDate: searched === query.trim() && inProgress !== true,
    // The result tells whether there were rows, not whether somebody was added. A first row that
    // is already a member therefore also gives true.
    take() {
      const [first] = rows;
      // If the user has typed the name of a member, nobody is added. The next match would be somebody else, for example
      // Joanne for "ann".
      if (first && !first.isTeamMember) pick(first.value);
      return rows.length > 0;
    },
  });
  return (
    <div className={styles.body}>
      {error && (
        <Alert color="red" p="sm" role="alert" data-testid="add-members-error">
          <span dir="auto">{error}</span>
        </Alert>
      )}
      <div>
        <PeopleChipsInput
          inputRef={input}
          chips={chips}
          query={text}
          onQuery={onText}
          onClear={() => onText('')}
          onRemove={(key) => dispatch(removeSelectedUser(key))}
          onEmail={(address) => {
            // The field is emptied at once, without waiting for the lookup. The address appears as
            // a chip meanwhile, and is replaced by the colleague if one is found.
            onText('');
            void dispatch(addAddressAsync(address));
          }}
          onEnter={onEnter}
        />
        {canImport && <SeveralNamesHint text={text} onFindAll={onImport} />}
      </div>
      {(canImport || canCopy) && (
        <div className={styles.ways}>
          {canImport && <MemberImportLink onClick={() => onImport('')} />}
          {canCopy && <MemberImportLink copy onClick={onCopy} />}
        </div>
      )}
      <div className={styles.results}>
        {searchingStatus === 'failed' && (
          <ListPlaceholder state="failed" onRetry={() => void dispatch(searchUserAsync(query.trim()))} />
        )}
        <PeoplePickerList
          rows={rows}
          inputRef={input}
          loading={inProgress === true}
          notFoundQuery={searchingStatus === 'not_found' ? searched : undefined}
          onPick={pick}
        />
      </div>
      <div className={dialogStyles.buttons}>
        <Button variant="default" onClick={() => dispatch(toggleAddMembersModal(false))}>
          {translator.__('cancel_word')}
        </Button>
        <Button disabled={chips.length === 0} loading={isWaiting} data-testid="add-members" onClick={add}>
          {translator.__('add_word')}
        </Button>
      </div>
      <DiscardChangesDialog {...leftOutProps} />
    </div>
  );
}

/** The dialog that adds people to a group or channel. Mount it only while it is open. */
export function AddMembersModal() {
  const dispatch = useDispatch<AppDispatch>();
  const roomId = useSelector(({ modals }: RootState) => modals.addMembersModal.teamIdAddMembersModal);
  const name = useSelector(({ teamData }: RootState) => teamData.teamById.get(roomId)?.name);
  // Typed email addresses count too, because they are entries of the same selection.
  const hasPeople = useSelector(({ modals }: RootState) => modals.addMembersModal.selectedUsers.size > 0);
  /**
   * Set while the dialog shows an import instead of the search. `copy` is true when the members of another room are
   * imported, and false for a pasted list.
   */
  const [imported, setImported] = useState<{ text: string; copy: boolean } | null>(null);
  // Reported by the import while it is shown. It is kept apart from the store's selection because
  // an imported list isn't part of that selection until it is used.
  const [hasList, setHasList] = useState(false);
  return (
    <ChannelDialog
      title={translator.__('add_members_to') + decodeBasicEntities(name)}
      testId="add-members-dialog"
      hasMuch={imported ? hasList : hasPeople}
      // Closing an import returns to the search, with the people who were already selected.
      onClose={() => (imported ? setImported(null) : dispatch(toggleAddMembersModal(false)))}
    >
      {imported ? (
        <MemberImport
          purpose="room"
          layout="modal"
          roomId={Number(roomId) || null}
          paste={!imported.copy}
          copy={imported.copy}
          initialText={imported.text}
          onFilled={setHasList}
          onUse={({ people }) => {
            // Returns to the search, where the imported people join those already selected. The
            // thunk also stores the names of people who weren't loaded yet, since a person without
            // a name would get no chip.
            setImported(null);
            dispatch(addImportedPeopleToAddMembers(people));
          }}
          onClose={() => setImported(null)}
        />
      ) : (
        <Search
          onImport={(text) => {
            // The results are in the store and would outlive the search view, whose text is lost
            // when the import replaces it. They are dropped first, so that the user doesn't come
            // back to results without a query.
            dispatch(dropSearch());
            setImported({ text, copy: false });
          }}
          onCopy={() => setImported({ text: '', copy: true })}
        />
      )}
    </ChannelDialog>
  );
}
